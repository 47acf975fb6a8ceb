import { holdAnswer, holdRequests } from './hold-answer.ts'
import { journey } from './stage.ts'

journey('A piece is written, shared with one circle of two, made public and taken back', async (stage) => {
  const { page, person, open, see, press, write, offline, online } = stage
  const [sam, eve] = [await stage.another('Sam'), await stage.another('Eve')]
  const circle = async (name: string, mate: typeof sam) => {
    const { data } = await person.client
      .rpc('create_circle_v2', { circle_name: name })
      .single<{ id: string; join_code: string }>()
    await mate.person.client.rpc('join_circle', { code: data?.join_code })
  }
  await circle('Readers', sam)
  await circle('Runners', eve)
  const reads = async (who: typeof sam) =>
    (await who.person.client.from('writing_pieces').select('body')).data?.map(({ body }) => body)

  await open('/writing')
  await see('Nothing written yet')
  await press('New: Poem')
  await see('no words yet')
  await offline()
  await write('Title', 'Snow')
  await write('Your piece', 'The street has lost its edges.')
  await press('Save')
  await see('Could not save. Your writing is still here. Check your connection and try again.')
  await online()
  await press('Save')
  await see('Saved')

  await press('Share')
  await press('Runners')
  const send = await holdRequests(stage, /rpc\/share_writing_to_circles/)
  await press('Share with 1 circle')
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await see('Sharing…')
  await offline()
  send()
  await see(/can't tell who can read it\. Try again\.$/)
  await see('May be shared')
  await online()
  await press(/^Share$/)
  await press('Share with 1 circle')
  await see(/^Shared with Readers\. A short note/)
  if (`${await reads(sam)}` !== 'The street has lost its edges.') throw new Error('Its circle reads nothing')
  if ((await reads(eve))?.length !== 0) throw new Error('Another circle reads it')

  await press('My circles')
  await press('Public')
  await page.getByRole('dialog').getByRole('button', { name: 'Make public' }).click()
  await see('Public, readable by anyone signed in.')
  await see('Saved')
  if ((await reads(eve))?.length !== 1) throw new Error('Nobody reads what is public')
  // Whoever goes on as soon as it is closed hears that it wasn't.
  const close = await holdRequests(stage, /rest\/v1\/writing_pieces/)
  await press('Public')
  await press('Only you')
  await press('Back')
  await offline()
  close()
  await see('Your writing may still be shared. Open it to look again.')
  await online()
  await press(/^Poem.*Snow/)
  // Typed on, and closed in the same second.
  await write('Your piece', 'Not for you.')
  await press('Public')
  await press('Only you')
  await see('Only you can read this now.')
  if ((await reads(eve))?.length !== 0) throw new Error('A stranger still reads it')
  await press('Back')
  await see('1 piece · 3 words')
  if ((await reads(sam))?.length !== 0) throw new Error('Old readers are back')
})

journey('A piece that was shared on another phone since opens no further without a question', async (stage) => {
  const { page, person, open, see, press } = stage
  const { data: circle } = await person.client
    .rpc('create_circle_v2', { circle_name: 'Readers' })
    .single<{ id: string }>()
  const row = { kind: 'poem', title: 'Snow', body: 'The street has lost its edges.', local_date: '2026-03-01' }
  const { data: piece } = await person.client.from('writing_pieces').insert(row).select('id').single()
  const readBy = async () =>
    (await person.client.from('writing_pieces').select('visibility').eq('id', piece?.id).single()).data?.visibility

  await open(`/write?id=${piece?.id}`)
  await see('The street has lost its edges.')
  await person.client.rpc('share_writing_to_circles', { _piece: piece?.id, _circles: [circle?.id] })
  await press('Only you')
  await press('Public')
  await see('Make this public to everyone on Wendlow?')
  await page.getByRole('dialog').last().getByRole('button', { name: 'Keep in circles' }).click()
  await see('Shared with Readers.')
  if ((await readBy()) !== 'circles') throw new Error('Strangers read it')
  await press('My circles')
  await press('Only you')
  await see('Only you can read this now.')
  if ((await readBy()) !== 'private') throw new Error('Its circle still reads it')
})

journey('On a slow line a new piece never begins with the one before, and who left hears of a share', async (stage) => {
  const { page, person, open, see, press, write } = stage
  await person.client.rpc('create_circle_v2', { circle_name: 'Readers' })
  await open('/writing')
  await press('New: Poem')
  await write('Your piece', 'The street has lost its edges.')
  const saved = await holdAnswer(stage, /writing_pieces\?.*select=kind/)
  await press('Save')
  await press('Back')
  await see('Not saved yet')
  if (await page.getByText('Nothing written yet').isVisible()) throw new Error('There is something')
  await press('New: Letter')
  await page.getByRole('progressbar', { name: 'Saving your last piece' }).waitFor()
  await saved()
  await see('no words yet')
  await write('Your piece', 'Dear Sam,')

  await press('Share')
  const refuse = Promise.withResolvers<void>()
  await page.route(
    /writing_pieces\?.*select=kind/,
    async (route) => {
      await refuse.promise
      await route.fulfill({ status: 500, json: { message: 'No', code: 'XX000' } })
    },
    { times: 1 },
  )
  await press('Share with 1 circle')
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await press('Back')
  refuse.resolve()
  await see(/^Could not save\. Your writing is still here/)

  await press(/^Poem.*The street/)
  const gone = await holdAnswer(stage, /writing_pieces\?id=/)
  await press('Delete')
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('progressbar', { name: 'Deleting' }).waitFor()
  if (await page.getByLabel('Your piece').isEditable()) throw new Error('What is typed now would go')
  await gone()
  await see('1 piece · 2 words')
})

journey("Without a connection, what the phone knows of one's writing is still looked through", async (stage) => {
  const { page, person, open, see, press, write, offline } = stage
  const titles = ['Snow', 'Rain', 'Wind', 'Fog', 'Hail', 'Sun']
  const pieces = titles.map((title, at) => ({ title, kind: at < 2 ? 'poem' : 'free', body: 'Today.' }))
  await person.client.from('writing_pieces').insert(pieces.map((piece) => ({ ...piece, local_date: '2026-03-01' })))
  await open('/writing')
  await see('Sun')
  await offline()
  const shows = async (...wanted: string[]) => {
    for (const title of titles) {
      const isThere = wanted.includes(title)
      await page.getByText(title, { exact: true }).waitFor({ state: isThere ? 'visible' : 'detached' })
    }
  }
  await press(/^Poem 2/)
  await shows('Snow', 'Rain')
  await write('Search your writing', 'sno')
  await shows('Snow')
  await press(/^All/)
  await write('Search your writing', 'FOG')
  await shows('Fog')
})
