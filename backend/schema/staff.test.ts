import { newPerson, operate, type Person } from '../testing'
import { appoint, passSecondStep } from './trial/staff'

let ann: Person
beforeEach(async () => {
  ann = await newPerson()
})

test('staff may what their role allows, once they have accepted and while a session of two steps stands', async () => {
  // As a procedure of staff would ask for her.
  const may = async (what = 'communities.manage') => {
    const { data } = await ann.client.auth.getSession()
    const claims = Buffer.from(data.session?.access_token.split('.')[1] ?? '', 'base64url').toString()
    const [answer] = await operate<{ may: boolean }>(
      `with asked as materialized (select set_config('request.jwt.claims', $1, true) as claims)
       select private.staff_may($2) as may from asked where claims <> ''`,
      [claims, what],
    )
    return answer?.may
  }
  const role = async () => (await ann.client.rpc('my_staff')).data

  expect([await may(), await role()]).toEqual([false, null])
  await appoint(ann, 'owner')
  expect([await may(), await role()]).toMatchObject([
    false,
    { role: 'owner', rank: 3, accepted: true, needs_mfa: true },
  ])
  await passSecondStep(ann)
  expect([await may(), await may('nonsense'), await role()]).toMatchObject([true, false, { needs_mfa: false }])
  await appoint(ann, 'moderator')
  expect([await may(), await may('safety.raid_mode')]).toEqual([false, true])
  await appoint(ann, 'admin', false)
  expect([await may(), await role()]).toMatchObject([false, { accepted: false, coc_version: null }])
  await appoint(ann, 'admin')
  // The token lives on for an hour.
  await operate('delete from auth.sessions where user_id = $1', [ann.id])
  expect(await may()).toBe(false)
})

test('a text touches a list by whole words, whose signs are plain signs', async () => {
  const tag = crypto.randomUUID().slice(0, 8)
  const [phrase, signs, off] = [`don't ${tag} on`, `c++${tag}`, `off${tag}`]
  await operate(
    `insert into safety_keywords (word, category, active)
     values ($1, 'crisis_signal', true), ($2, 'spam', true), ($3, 'slur', false)`,
    [phrase, signs, off],
  )
  const lists = async (text: string | null) =>
    (await operate<{ lists: string[] }>('select private.words_in($1) as lists', [text]))[0]?.lists
  expect(await lists(`I DON’T\n ${tag}  on. (C++${tag})`)).toEqual(['crisis_signal', 'spam'])
  for (const text of [`don't ${tag} only`, `ccc${tag}`, `xc++${tag}`, off, '', null])
    expect(await lists(text)).toEqual([])
  // An older app stores what was typed one to a line as one word.
  await operate(`insert into safety_keywords (word, category) values ($1, 'slur')`, [`two${tag}\r\n\nfree ${tag}x`])
  for (const text of [`two${tag}`, `Get free\n${tag}x now`]) expect(await lists(text)).toEqual(['slur'])
})

test('staff hear of what cannot wait, without a name', async () => {
  const bob = await newPerson()
  await Promise.all([appoint(ann, 'moderator'), appoint(bob, 'admin', false)])
  await operate(`select private.tell_staff('thought', 'x', 'Crisis words')`)
  const heard = async (who: Person) => (await who.client.from('notifications').select('type, actor_id, metadata')).data
  // A tap leads to all that waits, also where that one was taken back meanwhile.
  expect(await heard(ann)).toEqual([{ type: 'safety_alert', actor_id: null, metadata: { url: '/admin/queue' } }])
  expect(await heard(bob)).toEqual([])
})
