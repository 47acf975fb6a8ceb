import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { newPerson, operate } from '../../../../backend/testing'
import { createCircleInOne } from '../create-circle'
import { loadAnswers, saveAnswer } from './answers-store'

test("others' words stay sealed until one has answered, and an answer is given once", async () => {
  const [me, friend] = await Promise.all([newPerson(), newPerson()])
  await backend.auth.signInWithPassword(me)
  const request = { id: uuidv4(), name: 'Crew', kind: 'general', habit: null, source: null } as const
  const made = await createCircleInOne({ ...request, visibility: 'private', size: 'close' })
  if (!made.ok) throw new Error(made.message)
  await friend.client.rpc('join_circle', { code: made.code })
  const day = isoDay(new Date())
  await friend.client.from('circle_prompt_answers').insert({ circle_id: made.id, date: day, answer: 'Rain' })
  expect(await loadAnswers(made.id, day)).toEqual({ state: 'ready', value: [{ userId: friend.id, answer: null }] })

  // The answer to the first try gets lost, and the person presses again.
  const answer = (text: string, date = day) => saveAnswer(me.id, made.id, date, text)
  expect([await answer(' Sun '), await answer('Sun')]).toEqual([{ ok: true }, { ok: true }])
  expect(await answer('Snow')).toEqual({
    ok: false,
    message: 'Your first answer is there already.',
  })
  expect(await loadAnswers(made.id, day)).toEqual({
    state: 'ready',
    value: [
      { userId: friend.id, answer: 'Rain' },
      { userId: me.id, answer: 'Sun' },
    ],
  })
  // Words begun before midnight still belong to that day's question.
  expect(await answer('Late', shiftDay(day, -1))).toEqual({ ok: true })
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'timeout')`, [me.id])
  expect(await answer('Sun', shiftDay(day, 1))).toMatchObject({ message: /^Posting to others is paused/ })
})
