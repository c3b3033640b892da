/** Files of which the phone has the only copy. */
import { get, set } from 'idb-keyval'

/** Rejects when there is no room for it. */
export const storeFile = (id: string, file: Blob) => set(id, file)
export const storedFile = (id: string) => get<Blob>(id)
