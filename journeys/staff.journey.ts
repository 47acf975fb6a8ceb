import { equal } from 'node:assert/strict'
import { totpCode, totpStep } from '../backend/auth/totp.ts'
import { operate } from '../backend/testing.ts'
import { holdAnswer } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey, type Stage } from './stage.ts'

/** Opens an item of the queue. What other journeys left there may stand above it, and only what is in view is drawn. */
async function pressInQueue({ page, open, see, press }: Stage, words: RegExp) {
  await open('/admin/queue')
  await see('Safety queue')
  await page.mouse.move(180, 400)
  const look = async () => {
    const isDrawn = (await page.getByText(words).count()) > 0
    if (!isDrawn) await page.mouse.wheel(0, 300)
    return isDrawn
  }
  await until(look, (isDrawn) => isDrawn)
  await press(words)
}

journey('Staff pass the second step, make a reported page private and answer for it in the log', async (stage) => {
  const { page, person, another, open, see, press, write } = stage
  const { supabaseUrl: url } = person.client as unknown as { supabaseUrl: string }
  const bob = await another('Bob')
  await bob.person.client.from('users').update({ is_private: false }).eq('id', bob.person.id)
  const today = new Date().toISOString().slice(0, 10)
  const row = { user_id: bob.person.id, date: today, content: '<p>Buy my pills</p>', is_published: true }
  const entry = (await bob.person.client.from('journal_entries').insert(row).select('id').single()).data?.id
  const eve = await another('Eve')
  const report = {
    reporter_id: eve.person.id,
    target_type: 'entry',
    target_id: entry,
    reason: 'spam',
    details: 'An ad',
  }
  await eve.person.client.from('reports').insert(report)

  await open('/admin')
  await see('Not authorized')
  await operate("insert into staff (user_id, role) values ($1, 'owner')", [person.id], url)
  // On a small phone, too, they reach the end of the rules.
  await page.setViewportSize({ width: 360, height: 640 })
  await open('/notifications')
  await press('Read the code of conduct')
  await press('I accept')
  const signedIn = (when: string) =>
    operate(`update auth.sessions set created_at = ${when} where user_id = $1`, [person.id], url)
  await signedIn("now() - interval '2 days'")
  await press('Set up two-step sign in')
  await see(/^This needs a fresh sign in/)
  await see(/^Sign in again$/)
  await signedIn('now()')
  await press('Set up two-step sign in')
  const key = await page.getByText(/^[A-Z2-7]{16,}$/).innerText()
  await write('6 digit code', totpCode(key, totpStep(new Date())))
  await press('Turn on')
  await see('On, and this session has passed it')

  await eve.person.client.from('reports').insert({ target_type: 'concern', reason: 'child_safety', details: 'A boy' })
  await open('/admin')
  await see(/ members$/)
  await press('Preserve')
  // What was preserved waits no more.
  const queue = page.waitForRequest(/rpc\/admin_queue/)
  // It shows also where only the answers are lost.
  await stage.loseAnswer(/child_safety_preserve/)
  await stage.loseAnswer(/child_safety_preserve/)
  await page.getByRole('dialog').getByRole('button', { name: 'Preserve' }).click()
  await queue
  await write('CyberTipline report number', '1234')
  const noted = await holdAnswer(stage, /child_safety_filed/)
  await press('Save')
  if (await page.getByLabel('CyberTipline report number').isEditable()) throw new Error('What is typed now is lost')
  await noted()
  await see(/^CyberTipline report 1234,/)
  const numbers = page.waitForRequest(/rpc\/admin_stats/)
  await page.getByRole('button', { name: 'Refresh' }).press('Enter')
  await numbers

  await pressInQueue(stage, /Buy my pills/)
  await see('From Eve')
  await press('Make private again')
  await press('No selling, no spam')
  await press('Done')
  await see('Done')
  await press('Back to the queue')
  await open('/admin/log')
  await see(/You · unpublish · Published entry · Bob/)
  await open(`/admin/${bob.person.id}`)
  await press('Warn')
  await press('Be kind')
  await stage.loseAnswer(/admin_resolve/)
  await press('Done')
  await see('Done. They have been told, with your reason.')
  const warnings = () => operate('select reason from user_restrictions where user_id = $1', [bob.person.id], url)
  equal((await warnings()).length, 1)
  // Whoever heard nothing, and let it be, gives a warning of its own next.
  const pressExactly = (name: string) => page.getByRole('button', { name, exact: true }).click()
  for (const reason of ['Respect privacy', 'Keep each other safe']) {
    await pressExactly('Warn')
    await press(reason)
    if (reason === 'Respect privacy') for (const _ of [1, 2]) await stage.loseAnswer(/admin_resolve/)
    await pressExactly('Done')
    if (reason === 'Respect privacy') {
      await see(/it may have gone through or not/)
      await press('Cancel')
      await page.getByRole('dialog').waitFor({ state: 'detached' })
    } else await see('Done. They have been told, with your reason.')
  }
  await until(warnings, ({ length }) => length === 3)

  await bob.open('/notifications')
  await bob.see(/A page you shared was made private again. The reason: No selling, no spam/)
  await bob.see(/^A warning from .* Be kind$/)
})

journey('On a slow line staff see what is still being saved, and what was', async (stage) => {
  const { page, person, another, open, see, press, write } = stage
  const { supabaseUrl: url } = person.client as unknown as { supabaseUrl: string }
  const { id: bob } = (await another('Bob Oaks')).person
  await operate(
    "insert into staff (user_id, role, accepted_at, coc_version) values ($1, 'owner', now(), '1')",
    [person.id],
    url,
  )

  await open('/admin')
  await press('Set it up')
  await press('Set up two-step sign in')
  const key = await page.getByText(/^[A-Z2-7]{16,}$/).innerText()
  await write('6 digit code', totpCode(key, totpStep(new Date())))
  const code = /factors\/[^/]+\/verify/
  const passed = await holdAnswer(stage, code)
  const sent = page.waitForRequest(code)
  await press('Turn on')
  await sent
  await press('Back')
  await page.waitForURL(/\/admin$/)
  // A browser is done with going back only a moment later.
  await page.waitForTimeout(500)
  await press('Set it up')
  await see('Enter a code to use staff tools')
  await passed()
  await see('On, and this session has passed it')

  await open(`/admin/${bob}`)
  await press('Pause 24 hours')
  await press('Be kind')
  await press('Done')
  await see(/^Paused until/)
  const lifted = await holdAnswer(stage, /admin_lift/)
  await press(/^Lift$/)
  await see('Lifting…')
  if (await page.getByRole('button', { name: 'Ban', exact: true }).isEnabled()) {
    throw new Error('"Lifted" would contradict what is decided meanwhile')
  }
  const told = see(/^Lifted\./).then(() => page.getByText(/^Paused until/).count())
  await lifted()
  if (await told) throw new Error('They are said to be paused and not to be')

  await person.client.from('reports').insert({ target_type: 'user', target_id: bob, reason: 'spam' })
  const item = `/admin/item?type=user&id=${bob}&kind=report`
  await open(item)
  await press('Looks fine')
  await see('Decided')
  await open(item)
  await see('This was decided already.')
  if (await page.getByText('Looks fine').count()) throw new Error('What is decided can be decided again')

  // A first post that nobody reported: the answer gets lost, the app asks once more, and whoever comes back hears what holds.
  const [topic, post] = [crypto.randomUUID(), crypto.randomUUID()]
  await operate(
    "insert into communities (id, slug, name, hold_first_post) values ($1, $2, 'Wool', true)",
    [topic, `wool_${topic.slice(0, 8)}`],
    url,
  )
  await operate('insert into community_members (community_id, user_id) values ($1, $2)', [topic, bob], url)
  await operate(
    "insert into community_posts (id, community_id, author_id, title) values ($1, $2, $3, 'Which <small> needles?')",
    [post, topic, bob],
    url,
  )
  await pressInQueue(stage, /Which <small> needles/)
  await stage.loseAnswer(/admin_resolve/)
  await press('Approve')
  await see('Decided')
  await press('Open their page')
  await see(/^Lift|Pause 24 hours$/)
  await press('Back')
  await see(/^(Done|This was decided already\.)$/)
  await open(`/admin/item?type=community_post&id=${post}&kind=held`)
  await see('This was decided already.')
  await open(item)

  // Reported anew, it is neither decided nor to be decided before the server says so.
  await press('Back to the queue')
  await see('Safety queue')
  const eve = await another('Eve')
  await eve.person.client.from('reports').insert({ target_type: 'user', target_id: bob, reason: 'spam' })
  await press('Back')
  await press(/^Queue/)
  const opened = await holdAnswer(stage, /admin_open_item/)
  await press(/Bob Oaks/)
  await see('Open their page')
  equal(await page.getByText(/^(Decided|Looks fine)$/).count(), 0)
  await opened()
  await see('Looks fine')
})

journey('What staff take down leaves open chats at once, and comes back when they change their mind', async (ada) => {
  const { supabaseUrl: url } = ada.person.client as unknown as { supabaseUrl: string }
  const ben = await ada.another('Ben')
  const { client, id } = ada.person
  const { data: circle } = await client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  await ben.person.client.rpc('join_circle', { code: circle?.join_code })
  const asked = { _circle: circle?.id, _channel: null, _question: 'Tea or milk?', _options: ['Tea', 'Milk'] }
  const { data: poll } = await client.rpc('create_circle_poll', { ...asked, _anonymous: false, _closes_at: null })
  const [post] = await operate(
    `select private.say_in_circle($1, null, null, 'Reminder from Ada: Hurtful words', jsonb_build_object('by', $2::text)) as id`,
    [circle?.id, id],
    url,
  )
  const decide = (what: string, type: string, item: unknown) =>
    operate(`select private.${what}($1, $2::text${what === 'take_down' ? ', null' : ''})`, [type, item], url)
  const gone = (who: typeof ada, text: string) => who.page.getByText(text).first().waitFor({ state: 'detached' })

  const chat = `/chat/${circle?.id}?kind=circle&title=Crew`
  await ada.open(chat)
  await ben.open(chat)
  await ben.see('Tea or milk?')
  await ben.see(/Hurtful words/)
  await decide('take_down', 'poll', poll)
  await gone(ben, 'Tea or milk?')
  await decide('take_down', 'circle_message', post?.id)
  await gone(ben, 'Hurtful words')
  await ada.see('Tea or milk?')
  await ben.open('/messages')
  await ben.see('Crew')
  await gone(ben, 'Hurtful words')
  await ben.open(chat)
  await decide('put_back', 'poll', poll)
  await ben.see('Tea or milk?')

  const note = crypto.randomUUID()
  const path = `${circle?.id}/${id}/${note}.m4a`
  await client.from('walkie_notes').insert({ id: note, circle_id: circle?.id, sender_id: id, duration_ms: 2000, path })
  await ben.open(`${chat}&walkie=1`)
  const voice = ben.page.getByRole('button', { name: /, 2 s,/ })
  await voice.waitFor()
  await decide('take_down', 'walkie_note', note)
  await voice.waitFor({ state: 'detached' })
  await decide('put_back', 'walkie_note', note)
  await voice.waitFor()
})
