/*
 * Checks the rules the database keeps for journal pages, their photos and the figures derived from
 * them. Each request goes through the client of the person it is made for, so an answer shows what
 * that person may do, while `operate` runs SQL directly for what no client sends, such as
 * restrictions and staff actions. Two new people are made before each test, and the pages that a
 * test writes hang on them, so no test leans on rows of another. A refusal shows in one of three
 * ways, which the tests keep apart: an error code, an empty result, or a page that comes back
 * unshared.
 */
import { htmlToPreview } from '../../src/core/day/diary-text'
import { shiftDay } from '../../src/core/days'
import { newPerson, operate, type Person, whileHeld } from '../testing'

/**
 * The day is taken in UTC and once, when the module loads, so all tests agree on it even if a run
 * passes midnight. Pages are dated relative to it because the days in a row are counted against
 * the present day.
 */
const today = new Date().toISOString().slice(0, 10)
const ago = (days: number) => shiftDay(today, -days)

let ann: Person
let bob: Person
beforeEach(async () => {
  ;[ann, bob] = await Promise.all([newPerson(), newPerson()])
})

/**
 * Writing the same day twice changes one row instead of adding another, since the conflict is on
 * person and date. The row keeps its id, and a column that is not sent keeps its value. Fields in
 * `page` come last and so win over the default content. A failure is returned in `error` and not
 * thrown, so a test that needs the write must look at the result.
 */
const write = (who: Person, date: string, page: object = {}) =>
  who.client
    .from('journal_entries')
    .upsert({ user_id: who.id, date, content: '<p>Dear diary</p>', ...page }, { onConflict: 'user_id,date' })
    .select('id, is_published, updated_at')
    .single()

/**
 * Counts ann's pages as far as `who` can read them. Rows that a person may not read are left out
 * without an error, so hidden pages lower the number; a failed query gives undefined, which
 * matches none of the expected counts.
 */
const pagesSeenBy = async (who: Person) =>
  (await who.client.from('journal_entries').select('date').eq('user_id', ann.id)).data?.length

test('a page is read by others only while it is shared, its account open and nobody blocked', async () => {
  await write(ann, ago(0), { is_published: true })
  await write(ann, ago(1))
  // One page is shared, yet the count is 0, because a new account is private until its owner opens
  // it. After the opening it is 1 and not 2, as yesterday's page was never shared.
  expect(await pagesSeenBy(bob)).toBe(0)
  await ann.client.from('users').update({ is_private: false }).eq('id', ann.id)
  expect(await pagesSeenBy(bob)).toBe(1)
  await ann.client.from('blocks').insert({ blocked_id: bob.id })
  expect(await pagesSeenBy(bob)).toBe(0)
  // The block hides ann's pages from bob but takes nothing from her: she still reads the shared
  // one and the unshared one.
  expect(await pagesSeenBy(ann)).toBe(2)
})

test("nobody writes, changes or deletes another's page or its photos", async () => {
  await ann.client.from('users').update({ is_private: false }).eq('id', ann.id)
  const page = (await write(ann, today, { is_published: true })).data
  const theirs = await bob.client.from('journal_entries').insert({ user_id: ann.id, date: ago(3) })
  const photo = await bob.client.from('journal_media').insert({ entry_id: page?.id, url: `${bob.id}/1.jpg` })
  // The two refusals differ. Writing a page in ann's name lacks the permission (42501), while the
  // photo breaks a foreign key (23503), although bob can read the page and the path begins with
  // his own id.
  expect([theirs.error?.code, photo.error?.code]).toEqual(['42501', '23503'])
  const changed = await bob.client.from('journal_entries').update({ content: '' }).eq('id', page?.id).select('id')
  const gone = await bob.client.from('journal_entries').delete().eq('id', page?.id).select('id')
  // Changing or deleting a row that one may not touch is no error in row-level security; the
  // statement just finds no rows. That is why both calls ask for the ids back: without them a
  // refusal and a success would look alike.
  expect([changed.data, gone.data]).toEqual([[], []])
})

test('the numbers beside a page are read by their owner alone, and by no query', async () => {
  await ann.client.from('users').update({ is_private: false }).eq('id', ann.id)
  const page = (await write(ann, today, { is_published: true })).data
  // Only `id` and `updated_at` are asked back. Naming `weight_kg` in the select would fail even
  // for ann, as the loop below shows.
  const noted = await ann.client
    .from('journal_entries')
    .update({ weight_kg: 72.5, sleep_at: '23:30' })
    .eq('id', page?.id)
    .select('id, updated_at')
    .single()
  // Noting a number counts as a change to the page, so its time of change must move on. Both
  // values are timestamps in one text format, which compare in order as strings.
  expect(noted.data?.updated_at > page?.updated_at).toBe(true)
  for (const who of [ann, bob]) {
    expect((await who.client.from('journal_entries').select('weight_kg')).error?.code).toBe('42501')
    // A filter is tried as well as a select, since asking which pages lie above 70, then above 71
    // and so on, would give the weight away without ever reading the column.
    expect((await who.client.from('journal_entries').select('id').gt('weight_kg', 70)).error?.code).toBe('42501')
  }
  // The call names days but no person, so it can only answer for whoever calls. Bob asks for the
  // same day, on which ann has a page he may read, and gets an empty list.
  const numbers = (who: Person) => who.client.rpc('my_day_numbers', { _from: today, _to: today })
  expect((await numbers(ann)).data).toMatchObject([{ weight_kg: 72.5, sleep_at: '23:30' }])
  expect((await numbers(bob)).data).toEqual([])
})

test('a photo is seen by its owner, and by others only on a page that they may read', async () => {
  const path = `${ann.id}/1-1.png`
  const png = new Blob([new Uint8Array([137, 80, 78, 71])], { type: 'image/png' })
  expect((await ann.client.storage.from('journal-media').upload(path, png)).error).toBeNull()
  const page = (await write(ann, today)).data
  await ann.client.from('journal_media').insert({ entry_id: page?.id, url: path })

  // Tries three roads to the file and folds them into one answer. The public address must fail
  // even for the owner, and the signed link must agree with the direct download, so the returned
  // boolean speaks for both. A new link is signed at each call.
  const reached = async (who: Person) => {
    const files = who.client.storage.from('journal-media')
    const [signed, direct] = [await files.createSignedUrl(path, 60), await files.download(path)]
    const open = await fetch(files.getPublicUrl(path).data.publicUrl)
    expect(open.ok).toBe(false)
    expect(signed.error === null).toBe(direct.error === null)
    return direct.error === null
  }
  expect([await reached(ann), await reached(bob)]).toEqual([true, false])

  // Nobody's page names somebody else's file, or a place that would learn who looks.
  const lure = (await write(bob, today, { is_published: true })).data
  // The cases are ann's file by its plain path, the same file reached by climbing out of bob's own
  // folder, and an address outside the storage. The second begins with bob's id, so looking at the
  // start of the path would not be enough. Each fails a check constraint (23514).
  for (const url of [path, `${bob.id}/../${path}`, 'https://example.com/1.png']) {
    expect((await bob.client.from('journal_media').insert({ entry_id: lure?.id, url })).error?.code).toBe('23514')
  }

  await ann.client.from('users').update({ is_private: false }).eq('id', ann.id)
  // This changes the row written earlier instead of making a new one, so the photo is still
  // attached and needs no second insert. Sharing the page and opening the account are both needed
  // before bob reaches the file.
  await write(ann, today, { is_published: true })
  expect(await reached(bob)).toBe(true)
  await write(ann, today, { is_published: false })
  expect(await reached(bob)).toBe(false)
})

test('whoever may not share keeps every word, in private', async () => {
  await write(ann, ago(1), { is_published: true })
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'timeout')`, [ann.id])
  // The write succeeds and only the sharing is dropped. Were it refused with an error, the words
  // just written would not be saved.
  expect((await write(ann, today, { content: '<p>Mine</p>', is_published: true })).data?.is_published).toBe(false)
  const share = (id: string) =>
    ann.client.from('journal_entries').update({ is_published: true }).eq('id', id).select('is_published')
  const page = await ann.client
    .from('journal_entries')
    .select('id, content')
    .match({ user_id: ann.id, date: today })
    .single()
  expect(page.data?.content).toBe('<p>Mine</p>')
  // A plain update behaves like the upsert: no error, and the row comes back unshared.
  expect((await share(page.data?.id)).data).toEqual([{ is_published: false }])
  // A page shared before the restriction stays shared when it is saved again unchanged. As soon as
  // its content differs, the same call saves the new words but takes the page out of sight.
  expect((await write(ann, ago(1), { is_published: true })).data?.is_published).toBe(true)
  expect((await write(ann, ago(1), { is_published: true, content: 'new' })).data?.is_published).toBe(false)
})

test('a pause adds nothing to what others see, by no road', async () => {
  const png = () => new Blob([new Uint8Array([137, 80, 78, 71])], { type: 'image/png' })
  const [old, fresh] = [`${ann.id}/1.png`, `${ann.id}/2.png`]
  const files = ann.client.storage.from('journal-media')
  await Promise.all([files.upload(old, png()), files.upload(fresh, png())])
  const [shared, own] = [(await write(ann, ago(1), { is_published: true })).data, (await write(ann, ago(2))).data]
  const photos = ann.client.from('journal_media')
  await photos.insert({ entry_id: shared?.id, url: old })
  await operate(`insert into user_restrictions (user_id, kind, ends_at) values ($1, 'timeout', '2199-01-01')`, [ann.id])

  const refused = [
    await photos.insert({ entry_id: shared?.id, url: fresh }),
    await photos.update({ url: fresh }).eq('url', old),
  ]
  // The message carries the kind of restriction and its end, here `timeout` and the first moment
  // of 2199. Pointing an existing photo row at another file is refused just like adding a row.
  for (const { error } of refused) expect(error?.message).toBe('restricted:timeout:2199-01-01T00:00:00Z')
  // Writing over a file in place would change what a shared page shows without touching any row.
  // Removing is allowed, but the freed name can't be filled again, or removing and uploading would
  // together do the same.
  expect((await files.upload(old, png(), { upsert: true })).error).not.toBeNull()
  expect((await files.remove([old])).error).toBeNull()
  expect((await files.upload(old, png())).error).not.toBeNull()
  // The pause concerns only what others see, so a photo on an unshared page is accepted, even the
  // very file refused above.
  expect((await photos.insert({ entry_id: own?.id, url: fresh })).error).toBeNull()
  // The mood counts as part of what others read: a changed mood takes the page private, just as
  // changed content does.
  expect((await write(ann, ago(1), { is_published: true, mood: 'Buy now' })).data?.is_published).toBe(false)

  // The page that is written over goes at the same moment, so that this one is new.
  await operate('update journal_entries set is_published = true where id = $1', [own?.id])
  const gone = 'delete from journal_entries where id = $1 returning id'
  // The delete and the write contend for one row, so the write can't rely on the old page, or on
  // its being shared, still being there when its turn comes.
  const written = await whileHeld(gone, [own?.id], () => write(ann, ago(2), { is_published: true, content: 'New' }))
  expect(written.data).toMatchObject({ is_published: false })
})

test('a page that staff made private can not be shared again, nor written anew and shared', async () => {
  const page = (await write(ann, today, { is_published: true })).data
  await operate('insert into moderated_days values ($1, $2)', [ann.id, today])
  const pages = ann.client.from('journal_entries')
  // The mark alone makes the page private; no separate update of the page was needed.
  expect((await pages.select('is_published').eq('id', page?.id)).data).toEqual([{ is_published: false }])
  const share = await pages.update({ is_published: true }).eq('id', page?.id)
  // An update that asks only for sharing is refused with an error, whereas the upsert after it is
  // accepted, keeps the new content and comes back unshared.
  expect(share.error?.message).toBe('moderated:private')
  expect((await write(ann, today, { is_published: true, content: 'Other' })).data?.is_published).toBe(false)
  await pages.delete().eq('id', page?.id)
  // The mark is held by person and day and not by the page's id, so deleting the page and writing
  // a new one for that day does not shake it off. Yesterday, which has no mark, can still be
  // shared.
  expect((await write(ann, today, { is_published: true })).data?.is_published).toBe(false)
  expect((await write(ann, ago(1), { is_published: true })).data?.is_published).toBe(true)
})

test('a page that staff hid without a word stays private without one', async () => {
  const page = (await write(ann, today, { is_published: true })).data
  const told = async () => (await ann.client.from('moderated_days').select('date')).data?.length
  // The second argument is the reason given. With null, ann sees no row in `moderated_days` and
  // her try to share brings no error, only a page that stays private; with a text, the day shows
  // up for her.
  await operate('select private.take_down_entry($1, null)', [page?.id])
  const share = await ann.client
    .from('journal_entries')
    .update({ is_published: true })
    .eq('id', page?.id)
    .select('is_published')
  expect([share.error, share.data, await told()]).toEqual([null, [{ is_published: false }], 0])
  await operate('select private.take_down_entry($1, $2)', [page?.id, 'It names somebody'])
  expect(await told()).toBe(1)
})

test('the days in a row follow the pages, and the best run stays', async () => {
  const streak = async () => {
    const { data } = await ann.client.from('users').select('streak_days, longest_streak').eq('id', ann.id).single()
    return [data?.streak_days, data?.longest_streak]
  }
  await write(ann, ago(1))
  await write(ann, ago(3))
  // Yesterday and three days ago are written, today is not. The run still counts as 1, so it may
  // end yesterday; the gap two days ago stops it there.
  expect(await streak()).toEqual([1, 1])
  await write(ann, ago(2))
  await write(ann, ago(2))
  // The missing day joins the two into a run of 3, and writing that day twice adds nothing.
  expect(await streak()).toEqual([3, 3])
  await write(ann, shiftDay(today, 40))
  // A page dated 40 days ahead neither lengthens the run nor breaks it.
  expect(await streak()).toEqual([3, 3])
  await ann.client.from('journal_entries').delete().eq('date', ago(2))
  // Deleting the middle day cuts the present run back to 1, but the longest stays at 3, and it
  // does so even when all pages are gone.
  expect(await streak()).toEqual([1, 3])
  await ann.client.from('journal_entries').delete().eq('user_id', ann.id)
  expect(await streak()).toEqual([0, 3])
  // Four days are written at once while the account's row is locked, so the writes pile up and
  // must then each count with the others in view. If one worked from a stale count, the result
  // would fall short of 4.
  await whileHeld('select from accounts where id = $1 for no key update', [ann.id], () =>
    Promise.all([0, 1, 2, 3].map((days) => write(ann, ago(days)))),
  )
  expect(await streak()).toEqual([4, 4])
})

test('pages are found by their words, not by their marks, however long they are', async () => {
  await write(ann, today, { content: `<p>Tea &amp; thunder</p>${'<'.repeat(100_000)}` })
  // Some 300,000 different words are far more than one search vector can hold, as PostgreSQL
  // limits it to 1 MB. The write must still go through.
  await write(ann, ago(1), { content: `<p>${Array.from({ length: 300_000 }, (_, n) => `w${n}`).join(' ')}</p>` })
  const find = async (words: string) => {
    const asked = ann.client.from('journal_entries').select('date').eq('user_id', ann.id)
    return (await asked.textSearch('fts', words, { type: 'websearch', config: 'simple' })).data?.map((row) => row.date)
  }
  // The words match in any order, and `amp` finds nothing because the entity is turned into its
  // sign before indexing.
  expect(await find('thunder tea')).toEqual([today])
  expect(await find('amp')).toEqual([])
  // `write` does not throw, so this count is what proves that both huge pages were really saved.
  expect(await pagesSeenBy(ann)).toBe(2)
})

test('the words of a page are counted without its markup', async () => {
  const pages = {
    [ago(0)]: '<p>Rain&nbsp;again.</p><p>  Two   more</p>',
    [ago(1)]: '<p></p><p>&nbsp;</p>',
    [ago(2)]: '',
    [ago(3)]: `${'<'.repeat(50_000)}<p>1 &lt; 2</p>`,
  }
  for (const [date, content] of Object.entries(pages)) await write(ann, date, { content })
  const read = ann.client.from('journal_entries').select('words').eq('user_id', ann.id)
  const { data } = await read.order('date', { ascending: false })
  // Newest first, as the query sorts: "Rain again. Two more" gives 4, with the hard space and the
  // paragraph break both parting words; empty paragraphs and empty content give 0; "1 < 2" gives
  // 3, and the 50,000 stray brackets before it add nothing.
  expect(data?.map(({ words }) => words)).toEqual([4, 0, 0, 3])
})

test('lists of pages read how a page begins, and it says the same as the page', async () => {
  const pages = [
    '<p>Rain   all <b>mor</b>ning.</p><p class="x">Then <i>sun</i><br/>and tea &amp; cake, 2 &lt; 3</p>',
    `<p>${'Long days. '.repeat(900)}</p>`,
    '',
  ]
  // The index doubles as the number of days ago, which gives each page its own date and keeps one
  // from replacing another.
  for (const [at, content] of pages.entries()) await write(ann, ago(at), { content })
  const { data } = await ann.client.from('journal_entries').select('content, opening').eq('user_id', ann.id)
  // Without this count the loop below would pass on an empty answer without checking anything.
  expect(data?.length).toBe(3)
  for (const { content, opening } of data ?? []) {
    expect(opening.length).toBeLessThanOrEqual(600)
    // `opening` may be cut, but the first 280 characters of its preview must equal those of the
    // whole page. The second page has 9,900 characters of text, so there the limit of 600 really
    // bites.
    expect(htmlToPreview(opening).slice(0, 280)).toBe(htmlToPreview(content).slice(0, 280))
  }
})
