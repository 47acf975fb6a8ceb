/*
 * Checks the type and size that `pictureFacts` reads from pictures which sharp makes on the spot.
 */
import { crc32, deflateSync } from 'node:zlib'
import sharp from 'sharp'
import { pictureFacts } from './picture-facts.ts'

/**
 * Half transparent, so that the plain WebP needs the form with layers; `flatten` takes that away
 * again.
 */
const plain = () =>
  sharp({ create: { width: 300, height: 20, channels: 4, background: { r: 9, g: 9, b: 9, alpha: 0.5 } } })
const made = {
  'image/png': plain().png().toBuffer(),
  'image/gif': plain().gif().toBuffer(),
  'image/webp': plain().webp().toBuffer(),
  'image/webp without loss': plain().webp({ lossless: true }).toBuffer(),
  'image/webp without layers': plain().flatten().webp().toBuffer(),
  'image/jpeg': plain().jpeg().toBuffer(),
}

test.each(Object.entries(made))('%s', async (name, bytes) => {
  // What follows the first space only tells the WebP forms apart.
  const facts = { mime: name.split(' ')[0], width: 300, height: 20 }
  expect(await pictureFacts(await bytes)).toMatchObject(facts)
})

test('a photo has the size in which it is looked at', async () => {
  // Orientation 6 is a quarter turn: stored as 300 by 20, seen as 20 by 300.
  const bytes = await plain().jpeg().withMetadata({ orientation: 6 }).toBuffer()
  expect(await pictureFacts(bytes)).toMatchObject({ width: 20, height: 300 })
})

test('texts that would unfold into gigabytes stay as they are', async () => {
  const bytes = await made['image/png']
  const text = Buffer.concat([Buffer.from('zTXtname\0\0'), deflateSync(Buffer.alloc(4e7))])
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
  // PNG's length leaves out the four letters of the type, while the check sum covers them.
  length.writeUInt32BE(text.length - 4)
  check.writeUInt32BE(crc32(text))
  // The signature's 8 bytes and the header's 25 make 33, so the texts come right after the size.
  const bomb = Buffer.concat([
    bytes.subarray(0, 33),
    ...Array(100).fill([length, text, check]).flat(),
    bytes.subarray(33),
  ])
  expect(await pictureFacts(bomb)).toMatchObject({ width: 300 })
})
