import { onScopeDispose } from 'vue'

export const isConnected = () => navigator.onLine

export function onNetworkChange(listener: (connected: boolean) => void) {
  const report = () => listener(isConnected())
  const names = ['online', 'offline']
  names.forEach(name => window.addEventListener(name, report))
  onScopeDispose(() => names.forEach(name => window.removeEventListener(name, report)))
}
