import { cutText } from '../cut-text'
import { storable } from '../text-mark'

const withoutQuery = (url: string) => url.split('?', 1)[0] ?? ''

/** The ending of a photo's address, "jpg" where it has none. What the file really is, only its bytes tell. */
export function imageExtension(uri: string): string {
  const data = /^data:image\/(png|webp)\b/i.exec(uri)
  if (data?.[1]) return data[1].toLowerCase()
  const path = withoutQuery(uri)
  const extension = path
    .slice(path.lastIndexOf('.') + 1)
    .slice(0, 5)
    .toLowerCase()
  // A browser's picked files have addresses without a name; what follows their last point may hold a slash.
  return /^[a-z0-9]+$/.test(extension) ? extension : 'jpg'
}

/** The extension under which a picked file is stored. */
export function fileExtension(name: string): string {
  const point = name.lastIndexOf('.')
  if (point < 1) return 'bin'
  return name
    .slice(point + 1)
    .toLowerCase()
    .replace(/[^a-z0-9]/g, '')
}

export const isImageUrl = (url: string): boolean => /\.(jpe?g|png|gif|webp|avif|heic|bmp)(\?|$)/i.test(url)

/** A `.webm` that was sent as a file, under its name, is a clip. */
export const isAudioUrl = (url: string): boolean =>
  /\.(m4a|mp3|aac|wav|caf|ogg)(\?|$)/i.test(url) || (/\.webm(\?|$)/i.test(url) && namedIn(url) === null)

export type FileKind = 'pdf' | 'doc' | 'sheet' | 'zip' | 'video' | 'text' | 'file'

const KINDS: [FileKind, RegExp][] = [
  ['pdf', /\.pdf$/],
  ['doc', /\.(docx?|rtf|pages)$/],
  ['sheet', /\.(xlsx?|csv|numbers)$/],
  ['zip', /\.(zip|rar|7z|tar|gz)$/],
  ['video', /\.(mp4|mov|mkv|avi|webm)$/],
  ['text', /\.(txt|md|json|log)$/],
]

export function fileKind(url: string): FileKind {
  const path = withoutQuery(url).toLowerCase()
  return KINDS.find(([, ending]) => ending.test(path))?.[0] ?? 'file'
}

const MB = 1_048_576

export function sizeWords(bytes: number): string {
  if (bytes < MB) return `${Math.max(1, Math.round(bytes / 1024))} KB`
  return `${Number((bytes / MB).toFixed(1))} MB`
}

/** Names may be this long; a path holds up to nine signs for each of theirs. */
const LONGEST_NAME = 80
/** What would write a name's ending somewhere else, or end its line. */
const MISLEADING = /[\p{Cc}/\\\u200e\u200f\u202a-\u202e\u2066-\u2069]/gu

/** A sent file's path names it after its stamp, in the few signs that paths may hold: "123-4.My_20list_2Etxt.txt". */
export function pathWithName(stamp: string, name: string): string {
  const ending = /\.\w{1,8}$/.exec(name)?.[0] ?? ''
  const whole = cutText(name.slice(0, name.length - ending.length), LONGEST_NAME - ending.length) + ending
  const signs = encodeURIComponent(storable(whole))
    .replace(/[_.!~*'()]/g, hex)
    .replaceAll('%', '_')
  return `${stamp}.${signs}.${fileExtension(name)}`
}

const hex = (sign: string) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`

/** The signs of a path that hold its file's name; null where it has none. */
function namedIn(path: string): string | null {
  const file = withoutQuery(path).split('/').pop() ?? ''
  const [stamp = '', signs = '', ...ending] = file.split('.')
  return ending.length === 1 && /^[fwd\d-]*\d-\d+$/.test(stamp) ? signs : null
}

/** What a file is called: the name that its sender knows it by, where its path holds it. */
export function fileNameFromUrl(url: string): string {
  try {
    const file = decodeURIComponent(withoutQuery(url).split('/').pop() ?? '')
    const signs = namedIn(file)
    return (signs === null ? file : decodeURIComponent(signs.replaceAll('_', '%')).replace(MISLEADING, '')) || 'file'
  } catch {
    return 'file'
  }
}
