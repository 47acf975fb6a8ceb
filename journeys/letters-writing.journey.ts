import { holdAnswer, holdRequests } from './hold-answer.ts'
import { untilKept } from './phone-store.ts'
import { journey } from './stage.ts'

journey('Two become pen friends, and a letter waits among the drafts until it can be posted', async (stage) => {
  const { page, person, open, see, press, write, another } = stage
  const ann = await another('Ann')
  const { data } = await person.client.from('users').select('username').eq('id', person.id).single()
  await ann.person.client.rpc('request_friend', { _username: data?.username })

  await open('/letters')
  await see(/would like to be pen friends/)
  const accepted = await holdAnswer(stage, /rpc\/respond_friend/)
  await press('Accept Ann')
  // The same buttons stand on the page of pen friends: there they wait as well.
  await press(/^Pen friends/)
  await page.getByRole('dialog').getByRole('progressbar').waitFor()
  await accepted()
  await see('You and Ann are pen friends now.')
  await press('Write to Ann')
  await write('Your letter', 'Dear Ann, the lake froze')
  await press(/^Post$/)
  await see('A letter is at least 40 characters. Say a bit more.')
  await press('Grid')
  await press('Close')
  await see('Kept in your drafts.')

  await open('/letters?tab=drafts')
  await press(/^to Ann/)
  await press('Anyone, by link')
  await write('Your letter', 'Dear whoever finds this, the lake froze over night.')
  // Then the app is gone.
  await untilKept(page, 'froze over night.')
  await open('/letters?tab=drafts')
  await press(/^by link/)
  await press(/^Post$/)
  await see(/^Posted\. It goes out with/)
  await see(/sent as a link/)
})

journey('A letter to oneself waits for a chosen day, and can be taken back unread', async (stage) => {
  const { page, open, see, press, write, loseAnswer } = stage
  await open('/letters?future=1')
  await press('Another day')
  await press('Later by a year')
  await write('Your letter', 'Dear me, do you still walk across the lake for bread?')
  await press('Close')
  await untilKept(page, 'walk across the lake')
  await open('/letters?future=1')
  await see('Dear me, do you still walk across the lake for bread?')
  await loseAnswer(/post_letter_to_self/)
  await press(/^Post$/)
  await see(/^Posted to future you/)
  await press(/^Cancel the letter that opens on/)
  await page.getByRole('dialog').last().getByRole('button', { name: 'Cancel the letter', exact: true }).click()
  await see('Cancelled. It was deleted unopened.')
})

journey(
  'On a slow line a letter goes to whom it says, and one by link waits until nothing is written',
  async (stage) => {
    const { page, person, open, see, press, write, another } = stage
    const [ann, ben] = await Promise.all([another('Ann'), another('Ben')])
    const { data: circle } = await person.client
      .rpc('create_circle_v2', { circle_name: 'Skaters' })
      .single<{ join_code: string }>()
    for (const mate of [ann, ben]) await mate.person.client.rpc('join_circle', { code: circle?.join_code })
    const { data } = await ann.person.client
      .rpc('post_letter', {
        _recipient: null,
        _subject: 'Ice',
        _body: 'The lake froze over night, and we walked across it.',
        _stationery: 'grid',
        _stamp: 'wave',
        _via_link: true,
        _tz_offset_min: 0,
      })
      .single<{ share_token: string }>()

    // One to oneself that a link asks for opens late, and over nothing that was begun meanwhile.
    const known = await holdAnswer(stage, /rpc\/my_letters_to_self/)
    await open('/letters?future=1')
    await press('Write a letter')
    await write('Your letter', 'Dear whoever')
    await known()
    if ((await page.getByLabel('Your letter').inputValue()) !== 'Dear whoever')
      throw new Error('Another letter lies there')
    // Whom a link names is written to at once, and their name follows.
    const cleo = await another('Cleo')
    const named = await holdRequests(stage, /rest\/v1\/users\?.*id=in/)
    await open(`/letters?to=${cleo.person.id}`)
    await write('Your letter', 'Dear Cleo')
    named()
    await see('Cleo')

    await open('/letters')
    await press('Have a letter link?')
    await write('Paste the link', `wendlownative://letters?letter=${data?.share_token}`)
    const opened = await holdAnswer(stage, /letter_by_token/)
    await press(/^Open$/)
    await press('Write a letter')
    await press(/^Ann$/)
    await write('Your letter', 'Dear Ann, we walked across the lake to fetch the bread.')
    await opened()

    const posted = await holdAnswer(stage, /rpc\/post_letter/)
    await press(/^Post$/)
    // A press there changes nothing any more.
    await page.getByRole('button', { name: 'Ben', exact: true }).click({ force: true })
    await posted()
    await see(/^This one has not arrived yet/)
    await press('Close')
    await see(/^to Ann/)
  },
)
