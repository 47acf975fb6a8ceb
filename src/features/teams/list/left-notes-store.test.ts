import { backend } from '@/core/data/backend'
import { isoDay, mondayOf } from '@/core/days'
import { newPerson } from '../../../../backend/testing'
import { loadNotes, saveNote } from '../goal/notes-store'
import { joinByCode, makeInviteCode } from '../joining-store'
import { createVision, removeMember } from '../team-store'
import { deleteLeftNote, hideLeftNote, loadLeftNotes } from './left-notes-store'

test('whoever left goals finds their notes there, hides one and deletes another', async () => {
  const [owner, me] = await Promise.all([newPerson(undefined, 'Owner'), newPerson(undefined, 'Me')])
  const monday = mondayOf(isoDay(new Date()))
  const goals = ['Swim', 'Sing', 'Stay'].map((title) => ({ id: crypto.randomUUID(), title }))
  await backend.auth.signInWithPassword(owner)
  const codes: string[] = []
  for (const { id, title } of goals) {
    await createVision(owner.id, { id, title, description: '', category: 'friends', isPublic: false })
    codes.push((await makeInviteCode(id)) ?? '')
  }

  await backend.auth.signInWithPassword(me)
  const left = async () => {
    const notes = await loadLeftNotes(me.id)
    return notes.state === 'ready' ? notes.value.map(({ content }) => content).sort() : notes
  }
  for (const [place, { id, title }] of goals.entries()) {
    await joinByCode(codes[place] ?? '')
    await saveNote(id, me.id, monday, { content: title, onlyMe: false }, [])
  }
  expect(await left()).toEqual([])
  for (const { id } of goals.slice(0, 2)) await removeMember(id, me.id)
  expect(await left()).toEqual(['Sing', 'Swim'])

  const notes = await loadLeftNotes(me.id)
  const idOf = (content: string) =>
    (notes.state === 'ready' && notes.value.find((note) => note.content === content)?.id) || ''
  expect([(await hideLeftNote(idOf('Swim'))).state, (await deleteLeftNote(idOf('Sing'))).state]).toEqual([
    'ready',
    'ready',
  ])
  expect(await left()).toEqual([])

  await backend.auth.signInWithPassword(owner)
  for (const { id } of goals.slice(0, 2)) expect(await loadNotes(id, monday)).toMatchObject({ value: [] })
})
