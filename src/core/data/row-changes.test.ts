import { newPerson } from '../../../backend/testing'
import { uuidv4 } from '../ids'
import { type Answer, failed } from './answer'
import { backend } from './backend'
import { readDraft } from './drafts'
import { changesOver, openChanges } from './row-changes'
import { updateOne } from './writes'

type Note = { note: string; label: string | null }
const STORED: Note = { note: 'old', label: null }
const stored = async (): Promise<Answer<null>> => ({ state: 'ready', value: null })
const lost = async (): Promise<Answer<null>> => failed('offline')

/** The form as a screen has it that loaded this row. */
async function opened<T extends object>(key: string, row: T) {
  const form = openChanges(key, row)
  await form.open()
  form.see(row)
  const look = (loaded = row) => {
    form.see(loaded)
    const { value, saved } = form.state()
    return changesOver(loaded, value, saved)
  }
  return { ...form, look }
}

afterAll(() => backend.auth.stopAutoRefresh())

test('a draft of last week changes its one field, and newer words in the others stay', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const id = uuidv4()
  const key = `draft:${id}`
  await backend.from('todos').insert({ id, user_id: me.id, title: 'Call', note: 'at noon' })
  const load = async () => {
    const { data, error } = await backend.from('todos').select('title, note').eq('id', id).single()
    if (error) throw error
    return data
  }

  const lastWeek = await opened(key, await load())
  lastWeek.change({ title: 'Call ammi' })
  await lastWeek.keep()
  await me.client.from('todos').update({ note: 'not before six' }).eq('id', id)

  const today = await opened(key, await load())
  expect(today.look()).toEqual({
    value: { title: 'Call ammi', note: 'not before six' },
    changes: { title: 'Call ammi' },
    elsewhere: {},
  })
  expect((await today.save((changes) => updateOne('todos', id, changes))).state).toBe('ready')
  expect(await load()).toEqual({ title: 'Call ammi', note: 'not before six' })
  expect(await readDraft(key)).toBeNull()
})

test('it tells which fields were changed elsewhere too, until the person has settled them', async () => {
  const form = await opened('both', STORED)
  form.change({ note: 'mine', label: 'calm' })
  const newer = { note: 'theirs', label: null }
  expect(form.look(newer)).toEqual({
    value: { note: 'mine', label: 'calm' },
    changes: { note: 'mine', label: 'calm' },
    elsewhere: { note: 'theirs' },
  })
  form.change({ note: 'mine!' })
  expect(form.look(newer).elsewhere).toEqual({ note: 'theirs' })
  form.settle({ note: 'theirs\n\nmine!' })
  expect(form.look(newer)).toMatchObject({ changes: { note: 'theirs\n\nmine!' }, elsewhere: {} })
  form.settle({ note: 'theirs' })
  expect(form.look(newer)).toMatchObject({ changes: { label: 'calm' }, elsewhere: {} })
  await form.drop()
  expect(form.look(newer)).toEqual({ value: newer, changes: {}, elsewhere: {} })
})

describe('after an answer that got lost', () => {
  test.each<[name: string, typed: string, loaded: string, changes: Partial<Note>]>([
    ['the words came back by themselves: nothing is left to do', 'new', 'new', {}],
    ['they had arrived, and more was typed: that is no conflict', 'newer', 'new', { note: 'newer' }],
    ['they had not arrived', 'newer', 'old', { note: 'newer' }],
    ['the first words are sent again, since the others may have arrived', 'old', 'old', { note: 'old' }],
  ])('%s', async (name, typed, loaded, changes) => {
    const first = await opened(name, STORED)
    first.change({ note: 'new' })
    expect((await first.save(lost)).state).toBe('failed')
    first.change({ note: typed })
    await first.keep()
    const later = await opened(name, { ...STORED, note: loaded })
    expect(later.look()).toEqual({ value: { ...STORED, note: typed }, changes, elsewhere: {} })
    await later.save(stored)
    expect(later.look({ ...STORED, note: typed }).changes).toEqual({})
    await later.keep()
    expect(await readDraft(name)).toBeNull()
  })
})

test('what was saved stays on the screen until it is loaded, and what was typed meanwhile is a change of its own', async () => {
  const form = await opened('meanwhile', STORED)
  form.change({ note: 'new', label: 'calm' })
  await form.save(async () => {
    form.change({ note: 'new and more' })
    return stored()
  })
  expect(form.look()).toEqual({
    value: { note: 'new and more', label: 'calm' },
    changes: { note: 'new and more' },
    elsewhere: {},
  })
  expect(form.look({ note: 'new', label: 'calm' })).toMatchObject({ changes: { note: 'new and more' }, elsewhere: {} })
  // Another phone takes the label back: the earlier save must not hide it.
  expect(form.look({ note: 'new', label: null }).value.label).toBeNull()
  await form.save(stored)
  expect(await readDraft('meanwhile')).toBeNull()
})

test('a form that is dropped while it saves leaves the words of one that was opened since', async () => {
  const first = await opened('dropped', STORED)
  first.change({ note: 'new' })
  await first.save(async () => {
    await first.drop()
    const later = await opened('dropped', STORED)
    later.change({ note: 'newer' })
    await later.keep()
    return stored()
  })
  expect((await opened('dropped', STORED)).look().changes).toEqual({ note: 'newer' })
})

test('going back to the first words leaves no change, and nothing is sent', async () => {
  const form = await opened('back again', STORED)
  form.change({ note: 'new' })
  form.change({ note: 'old' })
  const write = jest.fn(stored)
  expect(await form.save(write)).toEqual({ state: 'ready', value: null })
  expect(write).not.toHaveBeenCalled()
})
