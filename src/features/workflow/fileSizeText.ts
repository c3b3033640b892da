/**
 * Formats bytes in steps of 1024; exactly 1024 still gives 1024B.
 */
export function fileSizeText(bytes: number) {
  if (bytes > 2 ** 20) return `${(bytes / 2 ** 20).toFixed(1)}MB`
  return bytes > 1024 ? `${(bytes / 1024).toFixed(1)}KB` : `${bytes}B`
}
