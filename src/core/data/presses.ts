import { uuidv4 } from '../ids'
import type { Answer } from './answer'
import { onRead, type TableName } from './changed'
import type { Makes } from './form-draft'
import { lookFor } from './unanswered'

/** So long a press after a failure means the same thing. */
const SAME_MS = 600_000

type Press = {
  id: string
  at: Date
  makes: Makes
  isSending: boolean
  /** Its row was found: however late it goes on, it is that one. */
  hasArrived: boolean
  goOn?: () => unknown
}

/** Presses that nobody was told to be saved, by their names. */
const presses = new Map<string, Press>()

/** Whether one more press by its name would try it again. */
const isTriedAgain = ({ hasArrived, at }: Press) => hasArrived || Date.now() - at.getTime() <= SAME_MS

/**
 * For what a press alone says, such as "A glass of water": there is no form to keep its id. It has the same one, and the same
 * moment, while it is tried again, and so makes one row. `name` is what makes it this press, with the person's id; what a
 * second try may correct, as the minutes of a walk, isn't part of it. `makes` is where its row ends, as for `useDraft`.
 *
 * If the row turns out to be there as soon as this phone reads the table again, the person sees it: the press is over, and
 * the next one is one more. `goOn` can press once more by itself then, to say that it is saved and how it is taken back.
 *
 *   const pour = () => action.run('pour', () => pressOnce(`water ${uid}`, 'water_logs', (id) => addWater(uid, ml, id), pour))
 */
export async function pressOnce<A extends Answer<unknown>>(
  name: string,
  makes: Makes,
  write: (id: string, at: Date) => Promise<A>,
  goOn?: () => unknown,
  /** When it was pressed, where it had to wait for others since. */
  pressedAt = new Date(),
): Promise<A> {
  const before = presses.get(name)
  const press =
    before && isTriedAgain(before) ? before : { id: uuidv4(), at: pressedAt, makes, isSending: true, hasArrived: false }
  presses.set(name, Object.assign(press, { isSending: true, goOn }))
  try {
    const answer = await write(press.id, press.at)
    const isUnsure = answer.state === 'failed' && answer.why === 'offline'
    if (!isUnsure && presses.get(name) === press) presses.delete(name)
    return answer
  } finally {
    press.isSending = false
  }
}

/** The same where each press is one more, as with glasses of water: also while the last one is on its way. */
export function pressEach<A extends Answer<unknown>>(
  name: string,
  ...press: Parameters<typeof pressOnce<A>> extends [string, ...infer More] ? More : never
): Promise<A> {
  // What is tried again keeps its turn, also where one before it is free by now: under that it would be one more.
  const waiting = [...presses].filter(([one, { isSending }]) => !isSending && one.replace(/ \d+$/, '') === name)
  const [again] = waiting.find(([, { hasArrived }]) => hasArrived) ?? waiting[0] ?? []
  let turn = 0
  while (presses.has(`${name} ${turn}`)) turn += 1
  return pressOnce(again ?? `${name} ${turn}`, ...press)
}

async function settle(table: string) {
  for (const [name, press] of [...presses]) {
    const [place = '', by = 'id'] = press.makes.split('.')
    if (place !== table || press.isSending) continue
    const found = await lookFor(table as TableName, by, by, press.id)
    if (found.state !== 'ready' || press.isSending || presses.get(name) !== press) continue
    if (!found.value) {
      // Nobody would try it again: this was the last look for it.
      if (!isTriedAgain(press)) presses.delete(name)
      continue
    }
    press.hasArrived = true
    if (press.goOn) press.goOn()
    else presses.delete(name)
  }
}
onRead((table) => void settle(table))
