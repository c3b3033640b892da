import type { ShellPlugins } from './contract'
import { host } from './system'

/**
 * A service of the phone: the real one where the host has it, a simulated one elsewhere. It is loaded when it is first
 * asked for, and a test puts its own in place.
 */
export function defineService<Service extends object>(choose: () => Service | Promise<Service>) {
  let service: Service | Promise<Service> | undefined
  const get = async () => {
    try {
      return await (service ??= choose())
    } catch (error) {
      service = undefined // without a network its files may have been missing
      throw error
    }
  }
  return Object.assign(get, { replace: (own: Service | undefined) => void (service = own) })
}

/** A plug-in of the native shell, by its name. It answers to every name, "then" too: wrap it, a promise would wait for ever. */
export function nativePlugin<Name extends keyof ShellPlugins>(name: Name) {
  if (host !== 'app') return undefined
  return (window as unknown as { Capacitor: { Plugins?: Partial<ShellPlugins> } }).Capacitor.Plugins?.[name]
}

/** False in what is built for people: every simulation is left out there. */
export const canSimulate = import.meta.env.DEV || import.meta.env.MODE === 'sandbox'
