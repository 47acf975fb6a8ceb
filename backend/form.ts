/** One field of a form, or one file: then it has a `fileName`. */
export type Part = { name: string; fileName: string | null; type: string; bytes: Buffer }

const MOST_PARTS = 50
const LONGEST_HEAD = 16 * 1024

/**
 * The parts of a multipart form, null where it is none. Node's own reader goes through a form sign by sign and copies it:
 * everybody waits for seconds while somebody sends a film.
 */
export function readForm(body: Buffer, contentType: string): Part[] | null {
  const boundary = /^multipart\/form-data\b.*;\s*boundary=(?:"([^"]{1,70})"|([^\s;"]{1,70}))/i.exec(contentType)
  if (!boundary) return null
  const line = Buffer.from(`\r\n--${boundary[1] ?? boundary[2]}`)
  const first = line.subarray(2)
  const start = body.subarray(0, LONGEST_HEAD).indexOf(first)
  if (start < 0) return null
  const parts: Part[] = []
  let at = start + first.length
  while (body.toString('latin1', at, at + 2) !== '--') {
    const headEnd = body.subarray(at, at + LONGEST_HEAD).indexOf('\r\n\r\n') + at
    const end = headEnd < at ? -1 : body.indexOf(line, headEnd + 4)
    if (end < 0 || parts.length === MOST_PARTS) return null
    const head = body.toString('utf8', at, headEnd)
    const name = told(head, 'name')
    if (name === null) return null
    const type = /^content-type: *(.*)$/im.exec(head)?.[1]?.trim() ?? ''
    parts.push({ name, fileName: fileNameOf(head), type, bytes: body.subarray(headEnd + 4, end) })
    at = end + line.length
  }
  return parts
}

/** A value of `content-disposition`. Quotes and ends of lines within it are sent as "%22" and the like. */
function told(head: string, key: string): string | null {
  const found = new RegExp(`^content-disposition:.*?; *${key}=(?:"([^"]*)"|([^\\s;"]+))`, 'im').exec(head)
  const value = found?.[1] ?? found?.[2]
  return value === undefined
    ? null
    : value.replace(/%(22|0D|0A)/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))
}

/** Some programs tell a name with signs of other languages only in the second form. */
function fileNameOf(head: string): string | null {
  const coded = /; *filename\*=utf-8''([^\s;]*)/i.exec(head)?.[1]
  // Reads what isn't coded well, too.
  return told(head, 'filename') ?? (coded === undefined ? null : new URLSearchParams(`name=${coded}`).get('name'))
}
