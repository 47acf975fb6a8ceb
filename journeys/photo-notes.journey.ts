/*
 * Checks that uploaded photos are stored without text hidden in them. One marker, Camera of Ann,
 * is put into Exif data, behind a JPEG's end, into an SVG comment and into a HEIC file; what was
 * stored is then downloaded and searched for it.
 */
import { deepEqual, equal } from 'node:assert/strict'
import sharp from 'sharp'
import { journey, type Stage } from './stage.ts'

/** As a phone at home takes them. */
const taken = (colour: string) =>
  sharp({ create: { width: 60, height: 40, channels: 3, background: colour } }).withExif({
    IFD0: { Make: 'Camera of Ann' },
    IFD3: { GPSLatitude: '51/1 30/1 3230/100', GPSLatitudeRef: 'N' },
  })
const file = (name: string, mimeType: string, buffer: Buffer) => ({ name, mimeType, buffer })

async function choose({ page, press }: Stage, button: string, files: ReturnType<typeof file>[]) {
  // The wait and the press start together, since a chooser that opened before the wait would be
  // missed.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(button)])
  await chooser.setFiles(files)
}

async function stored({ client, id }: Stage['person'], bucket: string) {
  const files = await client.storage.from(bucket).list(id)
  return Promise.all(
    (files.data ?? []).map(async ({ name }) => {
      const { data } = await client.storage.from(bucket).download(`${id}/${name}`)
      return Buffer.from((await data?.arrayBuffer()) ?? new ArrayBuffer(0))
    }),
  )
}

journey("Photos leave the browser without the camera's notes, and what shows no picture stays", async (stage) => {
  const { person, open, see, press } = stage
  // These bytes name the format but hold no picture, so this file can't be read.
  const heic = file('home.heic', 'image/heic', Buffer.from('\0\0\0\x18ftypheic\0\0\0\0mif1heic Camera of Ann'))
  const avif = file('home.avif', 'image/avif', await taken('red').avif().toBuffer())
  // A phone puts a short film behind a photo's end.
  const film = Buffer.concat([await taken('blue').jpeg().toBuffer(), Buffer.from('Camera of Ann')])
  const words = '<svg xmlns="http://www.w3.org/2000/svg" width="60" height="40"><!-- Camera of Ann --></svg>'
  // Were the marker not readable in the files beforehand, its absence later would prove nothing.
  for (const { buffer } of [heic, avif]) equal(buffer.includes('Camera of Ann'), true)

  await open('/diary')
  await see('Another question')
  await choose(stage, 'Add photos', [
    avif,
    file('film.jpg', 'image/jpeg', film),
    file('a.svg', 'image/svg+xml', Buffer.from(words)),
    heic,
  ])
  await see("1 of these photos couldn't be read.")
  await see('3 attached')
  await press('Save')
  await see("Today's page is kept")
  const photos = await stored(person, 'journal-media')
  // Four were chosen and one couldn't be read, which leaves 3. The AVIF and the SVG must come out
  // as JPEG too, at their old size.
  deepEqual([photos.length, photos.some((bytes) => bytes.includes('Camera of Ann'))], [3, false])
  const kinds = await Promise.all(photos.map((bytes) => sharp(bytes).metadata()))
  deepEqual(
    kinds.map(({ format, width, height }) => [format, width, height]),
    [
      ['jpeg', 60, 40],
      ['jpeg', 60, 40],
      ['jpeg', 60, 40],
    ],
  )

  // Everybody can see this one.
  await open('/settings')
  await choose(stage, 'Change photo', [heic])
  await see("That photo couldn't be read. Try another one.")
  equal((await stored(person, 'avatars')).length, 0)
  await choose(stage, 'Change photo', [avif])
  let faces: Buffer[] = []
  // Looks up to 50 times, 100 ms apart, so for at least 5 seconds. If nothing arrives, the count
  // of 0 fails the check below.
  for (let tries = 0; faces.length === 0 && tries < 50; tries += 1) {
    await new Promise((done) => setTimeout(done, 100))
    faces = await stored(person, 'avatars')
  }
  deepEqual([faces.length, faces[0]?.includes('Camera of Ann')], [1, false])
})
