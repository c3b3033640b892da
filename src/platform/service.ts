import type { ShellPlugins } from './contract'
import { host } from './system'

/** `choose` runs at the first use, and returns the phone's own service or a substitute. */
export function defineService<Service extends object>(choose: () => Service | Promise<Service>) {
  let service: Service | Promise<Service> | undefined
  const get = async () => {
    try {
      return await (service ??= choose())
    } catch (error) {
      service = undefined // Perhaps its files didn't load for lack of a network, so the next call tries again.
      throw error
    }
  }
  return Object.assign(get, { replace: (substitute: Service | undefined) => void (service = substitute) })
}

/** Never return a plug-in from an async function: JavaScript would treat it as a promise and wait for it for ever. */
export function nativePlugin<Name extends keyof ShellPlugins>(name: Name) {
  if (host !== 'app') return undefined
  return (window as unknown as { Capacitor: { Plugins?: Partial<ShellPlugins> } }).Capacitor.Plugins?.[name]
}

export const canSimulate = import.meta.env.DEV || import.meta.env.MODE === 'sandbox'
