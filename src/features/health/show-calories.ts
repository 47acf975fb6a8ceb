import { ask as answerOf } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { isMissing } from '@/core/data/missing'
import { store } from '@/platform/store'
import { forgetDayCopies } from './day-copies'

// Some people don't want to see calories. Whoever never chose sees them, and so does a phone that can't ask.

const keyOf = (uid: string) => `wendlow:body:show-calories:${uid}`
const known = new Map<string, boolean>()
let tableMissing = false
const asked = new Map<string, ReturnType<typeof ask>>()
let saves = 0

const listeners = new Set<() => void>()

function know(uid: string, show: boolean) {
  known.set(uid, show)
  for (const listener of listeners) listener()
}

/** For whoever shows `knownShowCalories`. */
export function onShowCalories(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

async function remember(uid: string, show: boolean) {
  know(uid, show)
  await store.set(keyOf(uid), show ? '1' : '0').catch(() => undefined)
}

export const knownShowCalories = (uid: string): boolean | null => known.get(uid) ?? null

export async function cachedShowCalories(uid: string): Promise<boolean | null> {
  const kept = await store.get(keyOf(uid)).catch(() => null)
  if (kept !== '1' && kept !== '0') return null
  if (!known.has(uid)) know(uid, kept === '1')
  return kept === '1'
}

/** What the server says; null when it couldn't be asked. A day's meals and its numbers ask at once, and share the answer. */
export function readShowCalories(uid: string): Promise<boolean | 'missing' | null> {
  const answer = asked.get(uid) ?? ask(uid)
  asked.set(uid, answer)
  void answer.then(() => asked.delete(uid))
  return answer
}

async function ask(uid: string): Promise<boolean | 'missing' | null> {
  if (tableMissing) return 'missing'
  const savesBefore = saves
  try {
    const { data, error } = await backend.from('body_prefs').select('show_calories').eq('user_id', uid).maybeSingle()
    tableMissing = isMissing(error)
    if (error) return tableMissing ? 'missing' : null
    const show = data?.show_calories !== false
    // An answer from before a choice says nothing of it.
    if (saves === savesBefore) void remember(uid, show)
    return show
  } catch {
    return null
  }
}

/** Null when the server has no such choice to change. */
export async function loadShowCalories(uid: string): Promise<boolean | null> {
  const answer = await readShowCalories(uid)
  if (answer === 'missing') return null
  return answer ?? cachedShowCalories(uid)
}

/** Null when it is saved, else the sentence to show. */
export async function setShowCalories(uid: string, show: boolean): Promise<string | null> {
  const choice = { user_id: uid, show_calories: show, updated_at: new Date().toISOString() }
  const put = () => answerOf(backend.from('body_prefs').upsert(choice, { onConflict: 'user_id' }))
  const saved = await surely(`body_prefs ${uid}`, put)
  if (saved.state !== 'ready') {
    console.info('[numbers] save failed', saved.state === 'failed' ? saved.message : saved.state)
    return 'Could not save that. Check your connection and try again.'
  }
  asked.delete(uid)
  saves += 1
  await remember(uid, show)
  if (!show) await forgetDayCopies(uid)
  return null
}
