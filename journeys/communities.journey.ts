import { operate } from '../backend/testing.ts'
import { holdAnswer } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey } from './stage.ts'

journey('Peer support opens with its note, and those who look after it let a first post through', async (stage) => {
  const { page, person, another, open, see, press, write } = stage
  const { supabaseUrl: url } = person.client as unknown as { supabaseUrl: string }
  const slug = `heavy_${person.id.slice(0, 8)}`
  await operate(
    `with made as (insert into communities (slug, name, kind, hold_first_post) values ($1, 'Heavy evenings', 'support', true) returning id)
     insert into community_members (community_id, user_id, role) select id, $2, 'owner' from made`,
    [slug, person.id],
    url,
  )

  const eve = await another('Eve')
  await operate('update accounts set terms_accepted_at = null where id = $1', [eve.person.id], url)
  await eve.open(`/community/${slug}`)
  await eve.see('Peer support opens after a short note about what it is and what it is not.')
  await eve.press('Read the note')
  await eve.press("I'm under 16")
  await eve.open('/communities')
  await eve.see("That's every community")
  if (await eve.page.getByText('Heavy evenings').isVisible()) throw new Error('Peer support shows to a child')
  await eve.open(`/community/${slug}`)
  await eve.press('Read the note')
  await eve.press('I am 16 or older')
  await eve.press('I understand')
  await eve.press('I agree')
  const read = /rest\/v1\/communities\?/
  await eve.page.route(read, (route) => new Promise((done) => setTimeout(done, 1000)).then(() => route.fallback()))
  await eve.press("I'll follow these")
  await eve.page.getByRole('button', { name: "I'll follow these" }).waitFor({ state: 'detached' })
  if (await eve.page.getByRole('button', { name: 'Join' }).count()) throw new Error('She is asked to join once more')
  await eve.page.unroute(read)
  await eve.see('No posts this week yet. Yours could be the first.')
  const [home] = await operate<{ id: string }>('select id from communities where slug = $1', [slug], url)
  const post = { community_id: home?.id, title: 'The quiet after ten', feeling: 'down', is_anonymous: true }
  // The page shows before the server has her as a member.
  await until(
    async () => (await eve.person.client.from('community_posts').insert(post)).error,
    (error) => !error,
  )

  await open(`/community/${slug}`)
  await press('Community menu')
  await press(/^Moderate/)
  await see(/Eve, posted as a member/)
  // What goes wrong with one post isn't said of another, whose removal is being given a reason.
  await operate(
    `insert into community_posts (community_id, author_id, title, feeling, status, hold_reason) values ($1, $2, 'Late', 'down', 'held', 'first_post')`,
    [home?.id, eve.person.id],
    url,
  )
  await page.reload()
  await see('Late')
  let fail = () => {}
  const failing = new Promise<void>((done) => {
    fail = done
  })
  await page.route(/community_mod_action/, (route) => failing.then(() => route.fulfill({ status: 500, body: '{}' })), {
    times: 1,
  })
  await page.getByRole('button', { name: 'Approve' }).first().click()
  await page.getByRole('button', { name: 'Remove' }).last().click()
  const sheet = page.getByRole('dialog')
  await sheet.getByText('Why is it coming down?').waitFor()
  fail()
  await page.getByText(/^That did not go through/).waitFor({ state: 'attached' })
  if (await sheet.getByText(/^That did not go through/).count()) throw new Error('It is said of the other post')
  await write('In your own words', 'It names somebody')
  await press('Done')
  await page.getByText('Late').waitFor({ state: 'detached' })
  await see(/^That did not go through/)
  await press('Approve')
  await see('Nothing waiting')
  await press('Settings')
  await write('One line about the community', 'For the hours after ten')
  await press('Save')
  await see('Saved')
  await press('Log')
  await see('You approved a post')

  // Nobody could answer what was taken down: its author isn't asked to.
  const [late] = await operate<{ id: string }>(
    "select id from community_posts where community_id = $1 and title = 'Late'",
    [home?.id],
    url,
  )
  await eve.open(`/community/post/${late?.id}`)
  await eve.see(/Only you can see it now/)
  await eve.see('Replies are closed')

  await eve.open(`/community/${slug}`)
  await eve.see('For the hours after ten')
  await eve.see('The quiet after ten')
  await eve.see(/You, as a member/)

  await operate(
    `insert into community_posts (community_id, author_id, title, feeling, created_at)
     values ($1, $2, 'From last week', 'down', now() - interval '8 days')`,
    [home?.id, eve.person.id],
    url,
  )
  await eve.press('Look back another week')
  await eve.press('From last week')
  await eve.press('Post menu')
  await eve.press('Delete my post')
  await eve.see('The quiet after ten')
  await eve.page.getByText('From last week').waitFor({ state: 'detached' })

  // Whoever leaves and comes back finds what they pressed last.
  await eve.open('/communities')
  await eve.press(/^Heavy evenings/)
  await eve.press('Community menu')
  const changed = await holdAnswer(eve, /update_my_membership/)
  await eve.press('Off')
  await eve.page.keyboard.press('Escape')
  await eve.press('Back')
  await eve.press(/^Heavy evenings/)
  await eve.press('Community menu')
  await eve.page.getByRole('button', { name: 'Off', exact: true, pressed: true }).waitFor()
  await changed()
  await eve.press('Leave')
  await eve.see('Join')
})
