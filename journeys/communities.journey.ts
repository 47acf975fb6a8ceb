import { operate } from '../backend/testing.ts'
import { until } from './notices.ts'
import { journey } from './stage.ts'

journey('Peer support opens with its note, and those who look after it let a first post through', async (stage) => {
  const { person, another, open, see, press, write } = stage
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
  await eve.press("I'll follow these")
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
  await press('Approve')
  await see('Nothing waiting')
  await press('Settings')
  await write('One line about the community', 'For the hours after ten')
  await press('Save')
  await see('Saved')
  await press('Log')
  await see('You approved a post')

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

  await eve.press('Community menu')
  await eve.press('Leave')
  await eve.see('Join')
})
