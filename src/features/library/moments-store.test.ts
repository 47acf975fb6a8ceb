import { backend } from '@/core/data/backend'
import { uuidv4 } from '@/core/ids'
import { newPerson } from '../../../backend/testing'
import { changeItemList, loadItem } from './items-store'
import { clearMoment, markProgress, writeMoment } from './moments-store'
import { withoutTag, withTag } from './tag-rules'

const today = '2026-03-02'

async function aBook(more = {}) {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const id = uuidv4()
  await backend.from('library_items').insert({ id, niche: 'books', title: 'Dune', progress_total: 80, ...more })
  const found = await loadItem(id)
  if (found.state !== 'ready' || !found.value) throw new Error(JSON.stringify(found))
  return { uid: me.id, item: found.value }
}

async function told() {
  const { data } = await backend.from('library_moments').select('kind, detail, local_date').order('created_at')
  return (data ?? []).map((row) => [row.kind, row.detail, row.local_date].filter(Boolean).join(' '))
}

test('a thing is half done once for each time that it is taken up', async () => {
  const { uid, item } = await aBook({ started_on: '2026-03-01' })
  const step = { before: 0, now: 40, today }
  await markProgress(uid, item, step)
  await markProgress(uid, item, { ...step, today: '2026-03-05' })
  expect(await told()).toEqual([`halfway ${today}`])
  await markProgress(uid, { ...item, started_on: '2026-04-01' }, { ...step, today: '2026-04-01' })
  await markProgress(uid, item, { before: 40, now: 41, today })
  expect(await told()).toEqual([`halfway ${today}`, 'halfway 2026-04-01'])
})

test('a day tells of the tags that are still on, however quickly they were tapped', async () => {
  const { uid, item } = await aBook()
  const tag = (detail: string) => ({ itemId: item.id, kind: 'feel_tag', detail, today }) as const
  const put = (detail: string) =>
    changeItemList(item.id, 'feel_tags', (stored) => withTag(stored, detail, 3)).then(() =>
      writeMoment(uid, tag(detail)),
    )
  const take = (detail: string) =>
    changeItemList(item.id, 'feel_tags', (stored) => withoutTag(stored, detail)).then(() =>
      clearMoment(uid, tag(detail)),
    )
  await Promise.all([put('sad'), put('slow'), take('sad')])
  expect(await told()).toEqual([`feel_tag slow ${today}`])
  // What an earlier day told stays there, and twice is once.
  await Promise.all([writeMoment(uid, { ...tag('slow'), today: '2026-03-01' }), writeMoment(uid, tag('slow'))])
  await clearMoment(uid, tag('slow'))
  expect(await told()).toEqual(['feel_tag slow 2026-03-01'])
})
