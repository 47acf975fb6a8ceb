/*
 * Checks that picked files are copied into an outbox folder of their person, and that deleting
 * reaches nothing else. The store lists these files under their addresses, so the tests can plant
 * one with `store.set` and count what is left.
 */
import { readBytes } from '@/platform/files'
import { store } from '@/platform/store'
import { forgetKeptPhoto, forgetKeptPhotosOf, keepFileForLater, keepPhotoForLater } from './kept-photos'

const PHOTO = 'data:image/png;base64,iVBORw0='

test('a picked photo is copied once, and only kept copies are deleted', async () => {
  const kept = await keepPhotoForLater('ann', PHOTO)
  expect(kept).toMatch(/^wendlow-files:\/\/\/outbox\/ann\/\d+-\d+\.png$/)
  expect(await keepPhotoForLater('ann', kept)).toBe(kept)
  // Begins like a kept address but has another scheme. It comes back unchanged.
  const lost = 'wendlow-files-of-others:///x.jpg'
  expect(await keepPhotoForLater('ann', lost)).toBe(lost)

  await store.set('wendlow-files:///diary.png', PHOTO)
  await forgetKeptPhoto('wendlow-files:///diary.png')
  // An empty id must not match the whole outbox: both the diary and Ann's copy are still there
  // below.
  await forgetKeptPhotosOf('')
  expect(await store.keys('wendlow-files:')).toEqual(['wendlow-files:///diary.png', kept].sort())
  // "anna" begins with "ann", so deleting by the bare id would take this copy too. It is the one
  // that remains.
  await keepPhotoForLater('anna', PHOTO)
  await forgetKeptPhotosOf('ann')
  expect(await store.keys('wendlow-files:///outbox/')).toHaveLength(1)
  await forgetKeptPhoto(kept)
})

test('a recording and a file keep their kind and their bytes', async () => {
  const sound = 'data:audio/mp4;base64,AQID'
  const voice = await keepFileForLater('ann', sound, 'voice.m4a')
  expect(voice).toMatch(/outbox\/ann\/\d+-\d+\.m4a$/)
  // `AQID` is Base64 for the bytes 1, 2 and 3.
  expect([...(await readBytes(voice))]).toEqual([1, 2, 3])
  // Nothing follows the point in `notes.`, so the copy gets `.bin`.
  expect(await keepFileForLater('ann', 'data:text/plain;base64,QQ==', 'notes.')).toMatch(/\.bin$/)
  await forgetKeptPhotosOf('ann')
  await expect(readBytes(voice)).rejects.toThrow('No such file')
})
