import { store } from '@/platform/store'

/** Small answers that concern only this phone. Nothing here throws: what can't be read was never said. */

const lighterKey = (uid: string) => `wendlow:routine:lighter-until:${uid}`
const welcomedKey = (uid: string) => `wendlow:routine:welcomed:${uid}`
/** With the routine's id alone: `joins.ts` names its beginning, so that it goes with the account. */
const fadeKey = (routineId: string) => `wendlow:routine:fade-asked:${routineId}`

async function readDayAt(key: string): Promise<string | null> {
  const day = await store.get(key).catch(() => null)
  return day && /^\d{4}-\d\d-\d\d$/.test(day) ? day : null
}

const write = (key: string, value: string | null): Promise<boolean> =>
  (value === null ? store.remove(key) : store.set(key, value)).then(
    () => true,
    () => false,
  )

/** The last day on which the lighter version is offered after a welcome back. */
export const lighterUntil = (uid: string) => readDayAt(lighterKey(uid))
export const setLighterUntil = (uid: string, day: string | null) => write(lighterKey(uid), day)

/** The last active day that a welcome back was answered for. */
export const welcomedFor = (uid: string) => readDayAt(welcomedKey(uid))
export const setWelcomedFor = (uid: string, day: string | null) => write(welcomedKey(uid), day)

/** Whether somebody has answered the offer to let a routine's reminder end. */
export const fadeAsked = async (routineId: string) => (await store.get(fadeKey(routineId)).catch(() => null)) === '1'
export const setFadeAsked = (routineId: string) => write(fadeKey(routineId), '1')
