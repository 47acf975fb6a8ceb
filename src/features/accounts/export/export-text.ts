/**
 * The copy's text, written while its rows arrive. It stays in pieces of bytes: years of records as objects and one long
 * text beside them would be more than a phone can hold.
 */

export type Piece = Uint8Array<ArrayBuffer>

const WORK_MS = 8

let restedAt = 0

/** Lets a press or a typed letter through, after some milliseconds of work. */
function breathe(): Promise<void> | undefined {
  if (performance.now() - restedAt < WORK_MS) return undefined
  return new Promise((resolve) =>
    setTimeout(() => {
      restedAt = performance.now()
      resolve()
    }),
  )
}

const bytesOf = (text: string): Piece => new TextEncoder().encode(text)

const indented = (value: unknown, depth: number) =>
  JSON.stringify(value, null, 2).replaceAll('\n', `\n${'  '.repeat(depth)}`)

const PIECE_LENGTH = 100_000

/** A table's rows as the list that will stand under its name. */
export function listText() {
  const pieces: Piece[] = []
  let text = '['
  let count = 0
  return {
    async add(rows: unknown[]): Promise<void> {
      for (const row of rows) {
        text += `${count > 0 ? ',' : ''}\n      ${indented(row, 3)}`
        count += 1
        if (text.length > PIECE_LENGTH) {
          pieces.push(bytesOf(text))
          text = ''
        }
        const rest = breathe()
        if (rest) await rest
      }
    },
    count: () => count,
    end: (): Piece[] => [...pieces, bytesOf(`${text}${count > 0 ? '\n    ]' : ']'}`)],
  }
}

/** The whole document: the facts, then each part under its name. */
export function documentText(facts: object, parts: { name: string; list: Piece[] }[]): Piece[] {
  const head = JSON.stringify(facts, null, 2).replace(/\n\}$/, ',\n  "parts": {')
  const lists = parts.flatMap(({ name, list }, at) => [
    bytesOf(`${at > 0 ? ',' : ''}\n    ${JSON.stringify(name)}: `),
    ...list,
  ])
  return [bytesOf(head), ...lists, bytesOf(parts.length > 0 ? '\n  }\n}' : '}\n}')]
}
