import { operate } from '../backend/testing.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { journey, type Stage } from './stage.ts'

/** The post has come: what somebody wrote lands. */
const land = ({ person }: Stage) =>
  operate(
    `update letters set sent_at = now() - interval '3 hours', deliver_at = now() - interval '1 minute' where sender_id = $1`,
    [person.id],
    (person.client as unknown as { supabaseUrl: string }).supabaseUrl,
  )

async function becomePenFriends(me: Stage, other: Stage) {
  const { data } = await other.person.client.from('users').select('username').eq('id', other.person.id).single()
  await me.person.client.rpc('request_friend', { _username: data?.username })
  const asked = await other.person.client.from('friendships').select('id').single()
  await other.person.client.rpc('respond_friend', { _friendship_id: asked.data?.id, _accept: true })
}

const BODY = 'The lake froze over night, and this morning we walked across it to fetch the bread.'

const is = (what: string, found: unknown, wanted: unknown) => {
  if (found !== wanted) throw new Error(`${what}: ${found} instead of ${wanted}`)
}

journey('A letter is posted once, taken back, posted anew, and answered once it has come', async (stage) => {
  const { page, person, open, see, press, write, loseAnswer, another } = stage
  const ann = await another('Ann')
  await becomePenFriends(stage, ann)
  const count = async (of: Stage['person'], table: string) => (await of.client.from(table).select('id')).data?.length
  const notices = async () =>
    (await ann.person.client.from('notifications').select('id').eq('type', 'letter_posted')).data?.length

  await open(`/letters?to=${ann.person.id}&subject=Ice`)
  await write(/^Take your time/, BODY)
  await loseAnswer(/post_letter/)
  await press(/^Post$/)
  await see(/^Could not send\. Your letter is still here/)
  // It went out all the same, and the mailbox knows: nobody finds it among the drafts, too.
  await press('Close')
  await press(/^Drafts/)
  await see('No drafts')
  await press(/^On the way/)
  is('letters', await count(person, 'letters'), 1)

  await press(/^to Ann/)
  await see(BODY)
  const unsend = async () => {
    await press(/^Unsend$/)
    await page.getByRole('dialog').last().getByRole('button', { name: 'Unsend', exact: true }).click()
  }
  await loseAnswer(/rest\/v1\/letters\?.*id=eq/)
  await unsend()
  await see('Unsent. It is back in your drafts.')
  is('notices of a letter that was taken back', await notices(), 0)

  await press(/^Drafts/)
  await see(/^edited just now/)
  is('drafts', await page.getByText(/^to Ann/).count(), 1)
  await press(/^to Ann/)
  await press(/^Post$/)
  await see(/^Posted\. It goes out with/)
  is('letters that can be read before they land', await count(ann.person, 'letters'), 0)

  await ann.open('/letters')
  await ann.see('A letter is on its way')
  await land(stage)
  await ann.open('/letters')
  await ann.press(/Sealed\. Open it when you are ready\./)
  await ann.see(BODY)
  await ann.press('Write back')
  await ann.see(/^Writing back to/)
  // Nothing was written: only its subject was filled in.
  await ann.press('Close')
  await ann.press(/^Drafts/)
  await ann.see('No drafts')
})

journey('A letter has landed in the minute in which it lands', async (stage) => {
  const { page, person, open, see, press } = stage
  const minute = Math.ceil(Date.now() / 60_000) * 60_000 + 60_000
  await page.clock.install({ time: minute + 5000 })
  await person.client.rpc('post_letter', {
    ...{ _recipient: null, _subject: 'Ice', _body: BODY, _stationery: 'grid', _stamp: 'wave' },
    ...{ _via_link: true, _tz_offset_min: 0 },
  })
  await operate(
    "update letters set sent_at = now() - interval '3 hours', deliver_at = $2 where sender_id = $1",
    [person.id, new Date(minute + 30_000).toISOString()],
    (person.client as unknown as { supabaseUrl: string }).supabaseUrl,
  )
  await open('/letters?tab=transit')
  await see('to a link')
  await page.clock.fastForward(minute + 32_000 - (await page.evaluate(() => Date.now())))
  await see('Nothing in transit')
  const late = (await page.evaluate(() => Date.now())) - minute
  if (late > 55_000) throw new Error('It waited for the next minute')
  await press(/^Opened/)
  await see('to a link')
})

journey('A letter by link is kept by one person, and one to oneself stays sealed until its day', async (stage) => {
  const { person, open, see, press, write, another } = stage
  const { data } = await person.client
    .rpc('post_letter', {
      _recipient: null,
      _subject: 'Ice',
      _body: BODY,
      _stationery: 'grid',
      _stamp: 'wave',
      _via_link: true,
      _tz_offset_min: 0,
    })
    .single<{ share_token: string }>()
  const token = data?.share_token
  const [ann, ben] = await Promise.all([another('Ann'), another('Ben')])
  await ann.open(`/letters?letter=${token}`)
  await ann.see(/^This one has not arrived yet/)
  await land(stage)
  await ben.open(`/letters?letter=${token}`)
  await ben.see(BODY)

  await ann.open('/letters')
  await ann.press('Have a letter link?')
  await ann.write('Paste the link', `wendlownative://letters?letter=${token}`)
  await ann.press(/^Open$/)
  await ann.press('Keep it in my mailbox')
  await ann.see('Kept. It is in your mailbox now.')
  await ann.see('Write back')
  await ben.press('Keep it in my mailbox')
  await ben.see('Someone else already kept this letter in their mailbox.')
  await ann.open('/letters?tab=read')
  await ann.press(/^from /)
  await ann.see(BODY)

  await open('/letters?future=1')
  await write(/^Dear future me/, BODY)
  await press(/^Post$/)
  await see(/^Posted to future you\. It opens on/)
  await see(/^Sealed until then/)
})

journey(
  'On a slow line what is read, opened or asked in Letters shows at once, and each failure is told',
  async (stage) => {
    const { page, person, open, see, press, another } = stage
    const [ann, ben] = await Promise.all([another('Ann'), another('Ben')])
    await becomePenFriends(stage, ann)
    const { data } = await person.client.from('users').select('username').eq('id', person.id).single()
    await ben.person.client.rpc('request_friend', { _username: data?.username })
    const post = (_via_link: boolean, _subject: string) =>
      ann.person.client
        .rpc('post_letter', {
          _recipient: _via_link ? null : person.id,
          _subject,
          _body: `${BODY} ${_subject}`,
          _stationery: 'grid',
          _stamp: 'wave',
          _via_link,
          _tz_offset_min: 0,
        })
        .single<{ share_token: string }>()
    await post(false, 'Ice')
    const linked = await post(true, 'Snow')
    await land(ann)

    await open('/letters')
    await press('Have a letter link?')
    await page.getByPlaceholder('Paste the link').fill(`wendlownative://letters?letter=${linked.data?.share_token}`)
    const found = await holdAnswer(stage, /letter_by_token/)
    await press(/^Open$/)
    const read = await holdRequests(stage, /letters\?id=eq/)
    await press(/Sealed\. Open it when you are ready\./)
    await see(`${BODY} Ice`)
    await found()
    await see(`${BODY} Ice`)
    await press('Close')
    await see('No letters waiting')
    read()

    // Ben's question stands above the letters, and what fails is about Ann.
    const refuse = Promise.withResolvers<void>()
    const isStop = /rest\/v1\/friendships\?id/
    await page.route(isStop, async (route) => {
      await refuse.promise
      await route.fulfill({ status: 500, json: { message: 'No', code: 'XX000' } })
    })
    await press(/^Pen friends/)
    await press('Stop being pen friends with Ann')
    await page.getByRole('dialog').last().getByRole('button', { name: 'Stop', exact: true }).click()
    await page.keyboard.press('Escape')
    await page.getByRole('dialog').first().waitFor({ state: 'detached' })
    refuse.resolve()
    await see(/^Could not change that/)
    await page.unroute(isStop)

    // Her profile has the same buttons.
    await press(/^Pen friends/)
    await press(/^Ann/)
    const asked = await holdRequests(stage, isStop)
    await press('Pen friends')
    await page.getByRole('dialog').last().getByRole('button', { name: 'Stop', exact: true }).click()
    await press('Back')
    await press(/^Pen friends/)
    await page.getByRole('dialog').getByRole('progressbar').waitFor()
    asked()
  },
)
