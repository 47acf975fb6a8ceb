import { backend } from '@/core/data/backend'
import { failureWords } from '@/core/data/failure-words'
import { uuidv4 } from '@/core/ids'
import { newPerson, operate, type Person } from '../../../backend/testing'
import { castVote, closePoll, createPoll, loadPolls, pollResults, VOTE_WORDS } from './polls-store'

let me: Person
let circleId: string
beforeAll(async () => {
  me = await newPerson(undefined, 'Me')
  await backend.auth.signInWithPassword(me)
  circleId = (await backend.rpc('create_circle_v2', { circle_name: 'Crew' }).single()).data?.id ?? ''
})
afterAll(() => backend.auth.stopAutoRefresh())

const ask = async (question: string) => {
  const id = uuidv4()
  const poll = {
    id,
    circleId,
    channelId: null,
    question,
    options: ['Yes', ' ', 'No'],
    anonymous: false,
    closesAt: null,
  }
  expect(await createPoll(poll)).toEqual({ state: 'ready', value: id })
  return id
}
const vote = async (poll: string, option: number | null) => {
  const answer = await castVote(me.id, poll, option)
  return answer.state === 'ready' ? 'done' : failureWords(answer, VOTE_WORDS)
}

test('a vote moves, goes, and ends with its poll', async () => {
  const poll = await ask('Tea?')
  // The second press after a lost answer is the same vote, and what is gone can be taken back once more.
  for (const option of [0, 0, 1, null, null, 1]) expect(await vote(poll, option)).toBe('done')
  expect(await loadPolls(circleId)).toMatchObject({ value: [{ id: poll, options: ['Yes', 'No'], myVote: 1 }] })
  expect((await closePoll(poll)).state).toBe('ready')
  expect([await vote(poll, 0), await vote(poll, null)]).toEqual(['This poll has closed.', 'This poll has closed.'])
})

test('polls that are drawn together ask for their counts together, and each gets its own', async () => {
  const [soup, cake] = [await ask('Soup?'), await ask('Cake?')]
  await vote(soup, 1)
  const [first, second, gone] = await Promise.all([
    pollResults(soup, 2),
    pollResults(cake, 2),
    pollResults(uuidv4(), 2),
  ])
  expect(first).toMatchObject({ value: { shown: true, votes: [0, 1], voters: [[], ['Me']], myVote: 1 } })
  expect(second).toMatchObject({ value: { isTold: false, votes: [null, null], myVote: null } })
  expect(gone).toMatchObject({ state: 'failed', why: 'gone' })
  await operate("update circle_polls set closes_at = now() + interval '1 second' where id = $1", [cake])
  await new Promise((done) => setTimeout(done, 1100))
  expect(await pollResults(cake, 2)).toMatchObject({ value: { isTold: true, votes: [0, 0] } })
})
