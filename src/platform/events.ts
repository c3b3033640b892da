/**
 * Keeps a set of listeners for each event name and calls them in the order they were added, or in
 * reverse until one handles the event. A channel joins two such emitters crosswise: each end
 * listens on its own and emits on the other's, so an end never hears itself.
 */
type Listeners<Events> = { [Name in keyof Events]: (...args: never[]) => unknown }

/** If one listener throws, the others still run. */
export function createEvents<Events extends Listeners<Events>>() {
  const listeners = new Map<keyof Events, Set<Events[keyof Events]>>()

  // A copy, so that listeners may add or remove others during a call, and `reverse` leaves the
  // set's order alone.
  const listenersOf = (name: keyof Events) => [...(listeners.get(name) ?? [])]

  // After an error the result is undefined, so `emitUntilHandled` goes on to the next listener. A
  // rejected promise isn't caught here, but handed to the caller.
  function call<Name extends keyof Events>(name: Name, listener: Events[keyof Events], args: Parameters<Events[Name]>) {
    try {
      return listener(...(args as never[])) as ReturnType<Events[Name]>
    } catch (error) {
      console.error(`listener of "${String(name)}" failed`, error)
    }
  }

  return {
    on<Name extends keyof Events>(name: Name, listener: Events[Name]) {
      // With a new wrapper for each call, the same function can be added twice and removed once.
      const wrapper = ((...args: never[]) => listener(...args)) as Events[Name]
      if (!listeners.has(name)) listeners.set(name, new Set())
      listeners.get(name)!.add(wrapper)
      return () => void listeners.get(name)!.delete(wrapper)
    },

    emit: <Name extends keyof Events>(name: Name, ...args: Parameters<Events[Name]>) =>
      listenersOf(name).map(listener => call(name, listener, args)),

    /** Calls the latest listener first, until one returns true. */
    emitUntilHandled: <Name extends keyof Events>(name: Name, ...args: Parameters<Events[Name]>) =>
      listenersOf(name).reverse().some(listener => call(name, listener, args) === true),
  }
}

export interface Channel {
  on<Args extends unknown[]>(name: string, listener: (...args: Args) => void): () => void
  emit(name: string, ...args: unknown[]): void
}

type AnyEvents = Record<string, (...args: unknown[]) => void>

export function createChannel(): [Channel, Channel] {
  const [here, there] = [createEvents<AnyEvents>(), createEvents<AnyEvents>()]
  const end = (own: typeof here, other: typeof here) => ({ on: own.on, emit: other.emit }) as Channel
  return [end(here, there), end(there, here)]
}
