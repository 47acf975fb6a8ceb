import { type Joins, setFeatures } from '../joins'
import { tellSession, tellSessionAgain } from './follow'

type Follow = NonNullable<Joins['session']>

const follow = (...follows: Follow[]) => {
  const joins = follows.map((session) => ({ session }))
  setFeatures({ joins: () => joins, daySources: async () => [] })
}
const settled = () => new Promise((done) => setImmediate(done))

test('each feature hears who is here, whom it last heard of, and nothing while it still works', async () => {
  const heard: string[] = []
  let finish = () => {}
  follow(
    async (userId, before) => {
      heard.push(`${userId || 'nobody'} after ${before ?? 'nothing'}`)
      await new Promise<void>((done) => {
        finish = done
      })
    },
    () => {
      throw new Error('holds up no other')
    },
  )
  tellSessionAgain()
  expect(heard).toEqual([])
  tellSession('')
  finish()
  await settled()
  tellSession('ann')
  // She signs out and Ben signs in while her reminders are being laid.
  tellSession('')
  tellSession('ben')
  finish()
  await settled()
  finish()
  await settled()
  tellSessionAgain()
  expect(heard).toEqual(['nobody after nothing', 'ann after ', 'ben after ann', 'ben after ben'])
})
