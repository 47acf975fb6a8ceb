import { newPerson, type Person } from '../../../../backend/testing'
import { GOOD, layLines, sleep, TrialPhone, takeLinesAway, wordsIn } from './trial-phone'

/** What the trials do with one editor of long words. */
export type Tried = {
  /** One can write there. */
  isReady: () => boolean
  load: () => Promise<unknown>
  text: () => string
  type: (text: string) => void
  /** Both versions are there, and the person has to choose. */
  isOpen: () => boolean
  /** The version that isn't this phone's, as long as both are there. */
  other: () => string
  takeMine: () => unknown
  save: () => Promise<boolean>
  /** Anything else that one may do there. */
  more?: readonly (() => unknown)[]
  close: () => Promise<unknown>
}

export type Trial = {
  /** What is there before. */
  begin?: (me: Person) => Promise<unknown>
  /** Loads the app's modules, and gives what shows the words, sends what waits, and tells what isn't saved. Each phone has its own. */
  load: (
    me: Person,
    phone: string,
  ) => { show: () => Tried; send?: () => Promise<unknown>; kept: () => Promise<string[]> }
  /** What the server has. */
  stored: (me: Person) => Promise<string | undefined>
  /** Anything else that must hold in the end. */
  check?: (me: Person) => Promise<string[]>
}

const STEPS = 16
/** Half of the trials are played on slow phones. There things meet that never do on quick ones. */
const { SLOW = 100 } = process.env

/** The same numbers for the same seed. */
export function chances(seed: number): () => number {
  let now = (seed * 2654435761) >>> 0
  return () => {
    now = (now + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(now ^ (now >>> 15), 1 | now)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
}

/**
 * Somebody writes on two phones at once, over bad lines, and the app ends now and then. Answers what is wrong in the end: no
 * word may be lost or stand there twice, but those of a version that the person chose against.
 */
export async function playTwoPhones(seed: number, trial: Trial): Promise<string[]> {
  layLines()
  const chance = chances(seed)
  const me = await newPerson()
  await trial.begin?.(me)
  const slow = seed % 2 === 0 ? 0 : chance() * Number(SLOW)
  const began = Date.now()
  const steps: string[] = []
  const log = (line: string) => void steps.push(`${Date.now() - began} ${line}`)
  const both = ['a', 'b'].map((name) => new TrialPhone(name, me, trial, chances(chance() * 1e9), slow, log))
  const written = new Set<string>()
  let count = 0

  const choose = async (phone: TrialPhone, one: Tried) => {
    if (!one.isOpen()) return
    // What the person sees there, and nothing that came to the server since.
    const theirs = wordsIn(one.other())
    phone.note('takes its own')
    await one.takeMine()
    const mine = wordsIn(one.text())
    for (const word of theirs) if (!mine.includes(word)) written.delete(word)
  }
  const act = async (phone: TrialPhone) => {
    const one = await phone.enter()
    // The other version may come onto the screen at any moment, and nobody can write there before they have chosen.
    do {
      await choose(phone, one)
      // The phone knows a draft by its millisecond, and nobody types sooner after a press.
      await sleep(5)
    } while (one.isOpen())
    const luck = chance()
    if (luck < 0.4) {
      count += 1
      const word = `${phone.name}w${count}`
      one.type(`${one.text()} ${word}`)
      phone.typedAt = Date.now()
      written.add(word)
      phone.note(`types ${word}`)
    } else if (luck < 0.64) {
      phone.note('SAVES')
      const saving = one.save().finally(() => phone.going.delete(saving))
      void saving.then((isSaved) => phone.note(isSaved ? 'has saved' : "didn't save"))
      phone.going.add(saving)
      await (chance() < 0.5 ? saving : sleep(chance() * 150))
    } else if (luck < 0.72) {
      phone.note('CLOSES')
      await phone.leave()
    } else if (luck < 0.8) {
      await phone.end()
      phone.note('ENDED')
    } else if (luck < 0.9 && one.more) {
      const which = Math.floor(chance() * one.more.length)
      phone.note(`DOES ${which}`)
      await one.more[which]?.()
      phone.typedAt = Date.now()
    } else {
      const isBad = chance() < 0.7
      phone.line = isBad ? { delay: chance() * 250, cut: chance() * 0.5, lose: chance() * 0.6 } : GOOD
      phone.note(`has a ${isBad ? 'bad' : 'good'} line`)
    }
  }
  /** Whoever comes back to it with a good line ends with nothing unsaved. */
  const settle = async (phone: TrialPhone) => {
    for (let tries = 0; tries < 6; tries += 1) {
      const one = await phone.enter()
      await choose(phone, one)
      const isSaved = await one.save()
      await phone.leave()
      await phone.app.of.send?.()
      if (isSaved && (await phone.app.of.kept()).length === 0) return []
    }
    return [`${phone.name} never saved: ${await phone.app.of.kept()}`]
  }

  const faults: string[] = []
  try {
    for (const phone of both) await phone.start()
    for (let step = 0; step < STEPS; step += 1) await act(both[Math.floor(chance() * 2)] as TrialPhone)
    for (const phone of both) phone.line = GOOD
    for (const phone of both) {
      await Promise.all(phone.going)
      await phone.leave()
      await phone.app.of.send?.()
    }
    for (const phone of both) faults.push(...(await settle(phone)))
    const there = wordsIn(await trial.stored(me))
    const lost = [...written].filter((word) => !there.includes(word))
    const twice = there.filter((word, at) => there.indexOf(word) !== at)
    if (lost.length > 0) faults.push(`lost: ${lost}`)
    if (twice.length > 0) faults.push(`twice: ${twice}`)
    faults.push(...((await trial.check?.(me)) ?? []))
  } finally {
    for (const phone of both) await phone.app?.backend.backend.auth.stopAutoRefresh()
  }
  return faults.length > 0 ? [`seed ${seed}`, ...faults, ...steps] : []
}

/** A few that are always the same. To look for more: `TRIALS=200 SEED=7 SLOW=400 npm run unit -- trials`. */
export const seeds = (): number[] => {
  const { TRIALS = 6, SEED = 1 } = process.env
  return Array.from({ length: Number(TRIALS) }, (_, n) => Number(SEED) * 1000 + n)
}

/** The time that a test needs for them, also on a busy machine. */
export const trialsMs = (): number => Math.max(120_000, seeds().length * 8000)

/** Plays them all, some side by side. */
export async function playAll(trial: Trial): Promise<string[][]> {
  const faults: string[][] = []
  const waiting = seeds()
  const play = async () => {
    for (let seed = waiting.shift(); seed !== undefined; seed = waiting.shift()) {
      const found = await playTwoPhones(seed, trial)
      if (found.length > 0) faults.push(found)
    }
  }
  await Promise.all([play(), play(), play()])
  takeLinesAway()
  return faults
}
