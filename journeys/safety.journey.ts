import { deepEqual } from 'node:assert/strict'
import { operate } from '../backend/testing.ts'
import { untilKept } from './phone-store.ts'
import { journey, type Stage } from './stage.ts'

journey('A circle is reported once, though the first answer gets lost', async (stage) => {
  const { open, see, press, write, person } = stage
  const sara = await stage.another('Sara')
  const made = await sara.person.client
    .rpc('create_circle_v2', { circle_name: 'Quick money' })
    .single<{ id: string; join_code: string }>()
  await person.client.rpc('join_circle', { code: made.data?.join_code })
  await open(`/circle/${made.data?.id}`)
  await press('Report this circle')
  await press(/^Spam or scam/)
  await write('Anything else', 'They sell things')
  await stage.loseAnswer(/rest\/v1\/reports/)
  await press(/^Report$/)
  await see('The report did not send. Check your connection and try again.')
  await press(/^Report$/)
  await see('Someone will look at this. The person will not know it was you.')
  await press('Done')
  deepEqual(await operate('select reason, details from reports where reporter_id = $1', [person.id], urlOf(stage)), [
    { reason: 'spam', details: 'They sell things' },
  ])
})

journey('What somebody reports is hidden from them wherever it stood', async (stage) => {
  const { open, see, press, write, page } = stage
  const { client, id } = (await stage.another('Inés')).person
  await client.rpc('accept_terms', { _version: '1' })
  const { data: ines } = await client
    .from('users')
    .update({ is_private: false })
    .eq('id', id)
    .select('username')
    .single()
  const add = async (table: string, row: object) =>
    (await client.from(table).insert(row).select('id').single()).data?.id
  // Others play this as well.
  const word = `barrel${id.slice(0, 8)}`
  const [nice, rude, reply] = [`The ${word} is full of rain`, `The ${word} is as mouldy as you`, `Nobody likes ${word}`]
  const thoughts = [await add('thoughts', { content: rude }), await add('thoughts', { content: nice })]
  await add('thought_comments', { thought_id: thoughts[1], body: reply })
  const date = new Date().toISOString().slice(0, 10)
  await add('journal_entries', { user_id: id, date, content: '<p>Sour milk</p>', is_published: true })
  const report = async () => {
    await press(/^Spam or scam/)
    await page.getByRole('dialog').getByRole('button', { name: 'Report', exact: true }).click()
    await see(/^Someone will look at this/)
    await press('Done')
  }
  const stands = async (text: string, gone: string) => {
    await see(text)
    await page.getByText(gone).waitFor({ state: 'detached' })
  }

  await open('/two')
  await see(reply)
  await open(`/thought/${thoughts[1]}`)
  await press(/^Report this reply/)
  await report()
  await open(`/thought/${thoughts[0]}`)
  await press('More')
  await press('Report this thought')
  await report()
  await stands(nice, rude)
  await open(`/u/${ines?.username}`)
  await press('Sour milk')
  await press('Report this entry')
  await report()
  await see('No shared entries yet.')
  await stands(nice, rude)
  await open('/two')
  await stands(nice, reply)
  await open('/search')
  await write('Search people, pages, thoughts', word)
  await stands(nice, rude)
})

journey('A decision is appealed from its notice, and words that were not sent wait there', async (stage) => {
  const { open, see, press, write, page, person, offline, online } = stage
  const run = <T>(sql: string, ...values: unknown[]) => operate<T>(sql, values, urlOf(stage))
  const [pause] = await run<{ id: string }>(
    `insert into user_restrictions (user_id, kind) values ($1, 'timeout') returning id`,
    person.id,
  )
  await run(
    `select notify($1, null, 'restriction_notice', _summary => 'Posting is paused for you', _metadata => $2)`,
    person.id,
    { kind: 'timeout', restriction_id: pause?.id },
  )
  await open('/notifications')
  await press(/Posting is paused for you/)
  await write('What should we know?', 'It was a quote')
  await offline()
  await press(/^Send$/)
  await see('Not sent. Your words are safe here. Try again.')
  await press('Cancel')
  await untilKept(page, 'It was a quote')
  await online()
  await page.reload()
  await press(/Posting is paused for you/)
  await page.getByPlaceholder('What should we know?').and(page.getByText('It was a quote')).waitFor()
  await press(/^Send$/)
  await page.getByText('Ask for a second look').waitFor({ state: 'detached' })
  await see('Sent. A person will read it.')
  deepEqual(await run('select target_id, body from appeals where user_id = $1', person.id), [
    { target_id: pause?.id, body: 'It was a quote' },
  ])
})

const urlOf = ({ person }: Stage) => (person.client as unknown as { supabaseUrl: string }).supabaseUrl
