import { backend } from '@/core/data/backend'
import { isoDay, mondayOf } from '@/core/days'
import { newPerson } from '../../../../backend/testing'
import { joinByCode, makeInviteCode } from '../joining-store'
import { createTask, setTaskStatus } from '../task-store'
import { createVision } from '../team-store'
import { loadMilestones, loadNotes, saveNote } from './notes-store'

test('each member has one note a week, and one kept to oneself is read by nobody else', async () => {
  const [me, bob] = await Promise.all([newPerson(undefined, 'Me'), newPerson(undefined, 'Bob')])
  const monday = mondayOf(isoDay(new Date()))
  const id = crypto.randomUUID()
  const read = async () => {
    const notes = await loadNotes(id, monday)
    return notes.state === 'ready' ? notes.value.map(({ content, onlyMe }) => [content, onlyMe]) : notes
  }
  await backend.auth.signInWithPassword(me)
  await createVision(me.id, { id, title: 'Swim', description: '', category: 'friends', isPublic: false })
  const code = (await makeInviteCode(id)) ?? ''
  await saveNote(id, me.id, monday, { content: 'Half a l', onlyMe: false }, [])
  const words = { content: ' Afraid of the deep end ', onlyMe: true }
  // Another phone, which has never seen that one, doesn't write over it until it has.
  expect(await saveNote(id, me.id, monday, words, [])).toMatchObject({ why: 'newer' })
  expect(await read()).toEqual([['Half a l', false]])
  expect(await saveNote(id, me.id, monday, words, [{ content: 'Half a l', onlyMe: false }])).toMatchObject({
    state: 'ready',
  })
  expect(await read()).toEqual([['Afraid of the deep end', true]])

  await backend.auth.signInWithPassword(bob)
  expect((await saveNote(id, bob.id, monday, { content: 'Hello', onlyMe: false }, [])).state).toBe('failed')
  await joinByCode(code)
  expect(await read()).toEqual([])
  await saveNote(id, bob.id, monday, { content: 'x'.repeat(5200), onlyMe: false }, [])
  expect(await read()).toEqual([['x'.repeat(5000), false]])

  const task = { id: crypto.randomUUID(), visionId: id, title: 'Float', sortOrder: 1 }
  await createTask(task)
  await createTask({ ...task, id: crypto.randomUUID() })
  await setTaskStatus(task.id, 'done')
  const marks = await loadMilestones(id)
  expect(marks).toMatchObject({
    value: [{ targetPct: 25 }, { targetPct: 50, hitAt: expect.any(String) }, { targetPct: 75, hitAt: null }, {}],
  })
})
