import { lostPhotos, pickPhotos } from './photos'

const asset = { uri: 'file:///sea.jpg', width: 4, height: 3, exif: {} }
let mockOpen: () => Promise<unknown>
/** What the phone holds for an app that it had closed. */
let mockHeld: unknown

jest.mock('expo-image-picker', () => ({
  launchImageLibraryAsync: () => mockOpen(),
  getPendingResultAsync: async () => {
    const held = mockHeld
    mockHeld = null
    return held
  },
}))

test('what came back by itself is not handed over again', async () => {
  mockOpen = async () => ({ canceled: false, assets: [asset] })
  expect(await pickPhotos({ place: 'diary' })).toHaveLength(1)
  mockHeld = { canceled: false, assets: [asset] }
  expect(await lostPhotos('diary')).toEqual([])
})

test('a double tap opens one picker, and the next tap another', async () => {
  mockOpen = jest.fn(async () => ({ canceled: false, assets: [asset] }))
  const picked = await Promise.all([pickPhotos(), pickPhotos()])
  expect(picked.map(({ length }) => length)).toEqual([1, 0])
  expect(await pickPhotos()).toHaveLength(1)
  expect(mockOpen).toHaveBeenCalledTimes(2)
})

test('photos that were picked while the app was closed come to where they were picked for, once', async () => {
  mockOpen = () => new Promise(() => {})
  void pickPhotos({ place: 'diary' })
  mockHeld = { canceled: false, assets: [asset] }
  expect(await lostPhotos('day')).toEqual([])
  expect(await lostPhotos('diary')).toMatchObject([{ uri: asset.uri }])
  expect(await lostPhotos('diary')).toEqual([])
})
