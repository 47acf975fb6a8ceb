import type { Db } from '../../db.ts'

/** Bots whose programs wait for something new: what wakes each, and "over" once another request waits in its place. */
const waiting = new Map<string, (why: 'woken' | 'over') => void>()

let hearing: Promise<unknown> | undefined

/** Hears of everything new for bots, over one connection for all of them. */
function hear(db: Db): Promise<unknown> {
  hearing ??= db
    .listen('bot_updates', (bot) => waiting.get(bot)?.('woken'))
    .catch((error) => {
      hearing = undefined
      throw error
    })
  return hearing
}

/**
 * Asks until there is something to answer, or the time is over. Between two questions nothing is held but the request. Null:
 * another request of the same bot has taken its place, and both would get the same updates.
 */
export async function askUntil<T>(
  db: Db,
  bot: string,
  seconds: number,
  ask: () => Promise<T>,
  isAnswer: (answer: T) => boolean,
): Promise<T | null> {
  await hear(db)
  waiting.get(bot)?.('over')
  const end = Date.now() + seconds * 1000
  let isOver = false
  let wake = () => {}
  const own = (why: 'woken' | 'over') => {
    isOver ||= why === 'over'
    wake()
  }
  waiting.set(bot, own)
  try {
    for (;;) {
      // Before it asks: what comes in between wakes it too.
      const called = new Promise<void>((done) => {
        wake = done
      })
      const answer = await ask()
      const left = end - Date.now()
      if (isAnswer(answer) || left <= 0) return answer
      const timer = setTimeout(wake, left)
      await called
      clearTimeout(timer)
      if (isOver) return null
    }
  } finally {
    if (waiting.get(bot) === own) waiting.delete(bot)
  }
}
