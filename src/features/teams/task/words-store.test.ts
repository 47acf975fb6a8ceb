import { backend } from '@/core/data/backend'
import { newPerson } from '../../../../backend/testing'
import { createTask } from '../task-store'
import { createVision } from '../team-store'
import { type Edit, saveWords } from './words-store'

test('only the words that were changed are saved, and never over newer ones of somebody else', async () => {
  const me = await newPerson(undefined, 'Me')
  await backend.auth.signInWithPassword(me)
  const [visionId, id] = [crypto.randomUUID(), crypto.randomUUID()]
  await createVision(me.id, { id: visionId, title: 'Swim', description: '', category: 'friends', isPublic: false })
  await createTask({ id, visionId, title: 'Pool', sortOrder: 1 })
  const save = async (edit: Edit) => {
    const saved = await saveWords(id, edit)
    return saved.state === 'ready'
      ? [saved.value.words.title, saved.value.words.description, ...saved.value.clash]
      : saved
  }

  expect(await save({ description: { text: 'Lane 4', seen: [''] } })).toEqual(['Pool', 'Lane 4'])
  // The answer got lost, and it is pressed once more.
  expect(await save({ description: { text: 'Lane 4', seen: [''] } })).toEqual(['Pool', 'Lane 4'])
  // Begun before the description changed: the title is nobody else's.
  expect(await save({ title: { text: 'The pool', seen: ['Pool'] } })).toEqual(['The pool', 'Lane 4'])

  const both = { title: { text: 'A lake', seen: ['The pool'] }, description: { text: 'Near', seen: [''] } }
  expect(await save(both)).toEqual(['The pool', 'Lane 4', 'description'])
  both.description.seen.push('Lane 4')
  expect(await save(both)).toEqual(['A lake', 'Near'])

  await backend.auth.signInWithPassword(await newPerson(undefined, 'Bob'))
  expect(await save({ title: { text: 'Mine', seen: ['A lake'] } })).toMatchObject({ state: 'failed', why: 'gone' })
})
