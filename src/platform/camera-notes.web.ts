const [EXIF_FOLDER, TEXT] = [0x8769, 2]
const DATES: Record<number, string> = {
  36867: 'DateTimeOriginal',
  36868: 'DateTimeDigitized',
  36881: 'OffsetTimeOriginal',
  36882: 'OffsetTimeDigitized',
}
/** The notes stand at a photo's beginning, and are never longer. */
const LONGEST = 70_000

/** The browser's picker tells nothing of a photo's date: it is read from the file itself. */
export async function cameraNotes(uri: string): Promise<Record<string, unknown> | null> {
  try {
    const photo = await (await fetch(uri)).blob()
    return readDates(new DataView(await photo.slice(0, LONGEST).arrayBuffer()))
  } catch {
    // Reading past the end of a broken file throws, too.
    return null
  }
}

/** The dates of a JPEG file's Exif block. */
function readDates(view: DataView): Record<string, string> | null {
  if (view.getUint16(0) !== 0xffd8) return null
  let at = 2
  while (view.getUint16(at) !== 0xffe1 || view.getUint32(at + 4) !== 0x45786966) {
    if (view.getUint8(at) !== 0xff || view.getUint8(at + 1) === 0xda) return null
    at += 2 + view.getUint16(at + 2)
  }
  const start = at + 10
  const little = view.getUint16(start) === 0x4949

  const entries = (folder: number) =>
    Array.from({ length: view.getUint16(start + folder, little) }, (_, n) => {
      const entry = start + folder + 2 + n * 12
      const [tag, type] = [view.getUint16(entry, little), view.getUint16(entry + 2, little)]
      return { tag, type, length: view.getUint32(entry + 4, little), value: entry + 8 }
    })
  const inner = entries(view.getUint32(start + 4, little)).find(({ tag }) => tag === EXIF_FOLDER)
  if (!inner) return null

  const dates: Record<string, string> = {}
  for (const { tag, type, length, value } of entries(view.getUint32(inner.value, little))) {
    const name = DATES[tag]
    if (!name || type !== TEXT) continue
    const from = length > 4 ? start + view.getUint32(value, little) : value
    const signs = Array.from({ length: Math.min(length, 40) }, (_, n) => String.fromCharCode(view.getUint8(from + n)))
    dates[name] = signs.join('').replace(/\0.*$/, '')
  }
  return dates
}
