import { writesSoFar } from './changed'

/**
 * Whoever asks the same while it is being asked shares one load, as the cards of a screen do that come into view one after the
 * other. After a write a new one begins: the load that is under way may miss it.
 */
export function sharing<Asked extends (string | number)[], T>(load: (...asked: Asked) => Promise<T>) {
  const begun = new Map<string, { answer: Promise<T>; writes: number }>()
  return (...asked: Asked): Promise<T> => {
    const key = asked.join(' ')
    const known = begun.get(key)
    if (known?.writes === writesSoFar()) return known.answer
    const started = { answer: load(...asked), writes: writesSoFar() }
    begun.set(key, started)
    const end = () => {
      if (begun.get(key) === started) begun.delete(key)
    }
    started.answer.then(end, end)
    return started.answer
  }
}
