type Listeners<Events> = { [Name in keyof Events]: (...args: never[]) => unknown }

/** A typed set of listeners. If one throws, the others still run. */
export function createEvents<Events extends Listeners<Events>>() {
  const listeners = new Map<keyof Events, Set<Events[keyof Events]>>()

  const listenersOf = (name: keyof Events) => [...(listeners.get(name) ?? [])]

  function call<Name extends keyof Events>(name: Name, listener: Events[keyof Events], args: Parameters<Events[Name]>) {
    try {
      return listener(...(args as never[])) as ReturnType<Events[Name]>
    } catch (error) {
      console.error(`listener of "${String(name)}" failed`, error)
    }
  }

  return {
    /** Adds a listener. Returns a function that removes it. */
    on<Name extends keyof Events>(name: Name, listener: Events[Name]) {
      // This wrapper is different for each call. So the same function can be added twice, and removed once.
      const wrapper = ((...args: never[]) => listener(...args)) as Events[Name]
      if (!listeners.has(name)) listeners.set(name, new Set())
      listeners.get(name)!.add(wrapper)
      return () => void listeners.get(name)!.delete(wrapper)
    },

    /** Calls all listeners and returns their results. */
    emit: <Name extends keyof Events>(name: Name, ...args: Parameters<Events[Name]>) =>
      listenersOf(name).map(listener => call(name, listener, args)),

    /** Calls the listeners, the latest one first, until one of them returns true. Returns whether one did. */
    emitUntilHandled: <Name extends keyof Events>(name: Name, ...args: Parameters<Events[Name]>) =>
      listenersOf(name).reverse().some(listener => call(name, listener, args) === true),
  }
}

/** One end of a channel between two pages. */
export interface Channel {
  on<Args extends unknown[]>(name: string, listener: (...args: Args) => void): () => void
  emit(name: string, ...args: unknown[]): void
}

type AnyEvents = Record<string, (...args: unknown[]) => void>

/** Returns both ends of a channel. Each end hears what the other one emits. */
export function createChannel(): [Channel, Channel] {
  const [here, there] = [createEvents<AnyEvents>(), createEvents<AnyEvents>()]
  const end = (own: typeof here, other: typeof here) => ({ on: own.on, emit: other.emit }) as Channel
  return [end(here, there), end(there, here)]
}
