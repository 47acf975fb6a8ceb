/**
 * Whoever asks the same in the same moment shares one load, as the cards of a screen do that come into view together.
 * Kept any longer, it might miss what was written since.
 */
export function sharing<Asked extends (string | number)[], T>(load: (...asked: Asked) => Promise<T>) {
  const begun = new Map<string, Promise<T>>()
  return (...asked: Asked): Promise<T> => {
    const key = asked.join(' ')
    const known = begun.get(key)
    if (known) return known
    const started = load(...asked)
    begun.set(key, started)
    setTimeout(() => begun.delete(key), 0)
    return started
  }
}
