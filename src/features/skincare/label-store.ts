import { type Answer, mapAnswer } from '@/core/data/answer'
import { surely } from '@/core/data/last-press'
import { rowName, updateOne } from '@/core/data/writes'
import { addPhotoRow } from '@/core/files/photo-rows'
import type { PickedPhoto } from '@/core/files/photo-store'
import { lost, skinPhotoFiles } from './photos-store'
import type { SkinProduct } from './records'

type Labelled = Pick<SkinProduct, 'id' | 'photoPath'>

const change = (id: string, path: string | null) => updateOne('skin_products', id, { photo_path: path })

/** Gives a product a photo of its label, in place of the one that it has; answers its path. "gone": the product is. */
export async function setLabelPhoto(uid: string, product: Labelled, photo: PickedPhoto): Promise<Answer<string>> {
  let named: Answer<unknown> | null = null
  const stored = await addPhotoRow(
    await skinPhotoFiles.upload(`${uid}/products/${product.id}/`, photo),
    async (path) => {
      const row = await change(product.id, path)
      named = row
      return mapAnswer(row, () => path)
    },
    (path) => skinPhotoFiles.remove([path]),
  )
  if (!('path' in stored)) return named ?? lost(stored)
  if (product.photoPath && product.photoPath !== stored.path) await skinPhotoFiles.remove([product.photoPath])
  return { state: 'ready', value: stored.path }
}

/** Removes the photo that is shown. One that another phone has put in its place stays. */
export async function removeLabelPhoto({ id, photoPath }: Labelled): Promise<Answer<unknown>> {
  if (!photoPath) return { state: 'ready', value: null }
  const changed = await surely(rowName('skin_products', { id }), () =>
    updateOne('skin_products', { id, photo_path: photoPath }, { photo_path: null }),
  )
  if (changed.state !== 'ready' && !(changed.state === 'failed' && changed.why === 'gone')) return changed
  await skinPhotoFiles.remove([photoPath])
  return { state: 'ready', value: null }
}
