import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import type { Database } from '@/core/data/schema.gen'
import { addOnce, deleteOne } from '@/core/data/writes'
import { addPhotoRow, type PhotoOutcome } from '@/core/files/photo-rows'
import { makePhotoStore, type PickedPhoto } from '@/core/files/photo-store'
import { smallPhoto } from '@/platform/small-photo'
import type { SkinPhoto } from './records'

/** Photos of the skin, and of the labels of products. */
export const skinPhotoFiles = makePhotoStore('skin-photos', { quality: 0.6 })

const COLUMNS = ['id', 'local_date', 'path', 'small_path', 'area', 'note', 'created_at'] as const

type Row = Pick<Database['public']['Tables']['skin_photos']['Row'], (typeof COLUMNS)[number]>

const toPhoto = (row: Row): SkinPhoto => ({
  id: row.id,
  localDate: row.local_date,
  path: row.path,
  smallPath: row.small_path,
  area: row.area,
  note: row.note,
  createdAt: row.created_at,
})

const PAGE = 1000

/** All of them, the latest day first: a comparison begins with the very first one. */
export async function loadPhotos(uid: string): Promise<Answer<SkinPhoto[]>> {
  const photos: SkinPhoto[] = []
  for (;;) {
    const page = await ask(
      backend
        .from('skin_photos')
        .select('id, local_date, path, small_path, area, note, created_at')
        .eq('user_id', uid)
        .order('local_date', { ascending: false })
        .order('created_at', { ascending: false })
        .order('id')
        .range(photos.length, photos.length + PAGE - 1),
    )
    if (page.state !== 'ready') return page
    photos.push(...page.value.map(toPhoto))
    if (page.value.length < PAGE) return { state: 'ready', value: photos }
  }
}

/** How wide the copies for lists are. */
const SMALL = 400

/** `id` is kept with the photo until it is stored: one whose answer got lost is there once. */
export type NewSkinPhoto = { id: string; localDate: string; area: string; photo: PickedPhoto }

/** Stores a photo as it is, a small copy of it for lists, and their row. */
export async function addPhoto(uid: string, { id, localDate, area, photo }: NewSkinPhoto): Promise<Answer<SkinPhoto>> {
  const start = `${uid}/${localDate}-`
  const [file, copy] = await Promise.all([
    skinPhotoFiles.upload(start, photo),
    smallPhoto(photo.uri, SMALL).then((small) => small && skinPhotoFiles.upload(`${start}small-`, small)),
  ])
  const smallPath = copy && 'path' in copy ? copy.path : null
  const small = smallPath ? [smallPath] : []
  if (!('path' in file)) {
    await skinPhotoFiles.remove(small)
    return lost(file)
  }
  let stored: Row | null = null
  const outcome = await addPhotoRow(
    file,
    async (path) => {
      const row = { id, user_id: uid, local_date: localDate, path, small_path: smallPath, area }
      // What tells it leaves out its files: those of an earlier try count.
      const tells = ['local_date', 'area'] as const
      const added = await addOnce('skin_photos', row, { tells, back: COLUMNS })
      if (added.state === 'ready') stored = added.value
      return mapAnswer(added, (found) => found.path)
    },
    (path) => skinPhotoFiles.remove([path, ...small]),
  )
  return stored ? { state: 'ready', value: toPhoto(stored) } : lost(outcome)
}

/** What is said of a photo that the phone no longer has: it needn't be tried again. */
export const PHOTO_LOST = 'The phone no longer has it'

/** Why a photo wasn't stored. */
export function lost(outcome: PhotoOutcome): Answer<never> {
  if ('gone' in outcome) return failed('refused', PHOTO_LOST)
  if ('offline' in outcome) return failed('offline')
  return failed('refused', 'message' in outcome ? outcome.message : undefined)
}

const filesOf = ({ path, smallPath }: Pick<SkinPhoto, 'path' | 'smallPath'>) => (smallPath ? [path, smallPath] : [path])

/** The row goes first: a file whose row stayed would be a broken picture. */
export async function deletePhoto(photo: Pick<SkinPhoto, 'id' | 'path' | 'smallPath'>): Promise<Answer<boolean>> {
  const gone = await deleteOne('skin_photos', photo.id)
  if (gone.state === 'ready') await skinPhotoFiles.remove(filesOf(photo))
  return gone
}

/** Deletes one that was left out after its answer got lost, if it has arrived. */
export async function dropPhoto(id: string): Promise<void> {
  const found = await ask(backend.from('skin_photos').select('id, path, small_path').eq('id', id).maybeSingle())
  if (found.state !== 'ready' || !found.value) return
  const { path, small_path: smallPath } = found.value
  await deletePhoto({ id, path, smallPath })
}

/** So many ids fit into one request. */
const SLICE = 100

/** Answers how many weren't deleted. */
export async function deletePhotos(photos: readonly Pick<SkinPhoto, 'id' | 'path' | 'smallPath'>[]): Promise<number> {
  let left = 0
  for (let at = 0; at < photos.length; at += SLICE) {
    const slice = photos.slice(at, at + SLICE)
    const ids = slice.map(({ id }) => id)
    // Without an answer the files of rows that have gone would stay.
    const gone = await surely('skin photos', () => ask(backend.from('skin_photos').delete().in('id', ids)))
    if (gone.state === 'ready') await skinPhotoFiles.remove(slice.flatMap(filesOf))
    else left += slice.length
  }
  return left
}
