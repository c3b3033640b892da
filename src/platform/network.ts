import { onScopeDispose } from 'vue'
import { createEvents } from './events'

export const isConnected = () => navigator.onLine

export const network = createEvents<{ change: (connected: boolean) => void }>()
for (const name of ['online', 'offline']) window.addEventListener(name, () => network.emit('change', isConnected()))

export const onNetworkChange = (listener: (connected: boolean) => void) => onScopeDispose(network.on('change', listener))
