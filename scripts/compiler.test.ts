import { createHash } from 'node:crypto'
import { globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { transformSync } from '@babel/core'
import { version } from 'babel-plugin-react-compiler/package.json'

type Event = { kind: string; fnLoc?: { start: { line: number } }; detail?: { reason?: string } }

// What was compiled whole once is not read again while it stays the same.
const kept = join(__dirname, '../.build/compiled.json')

// What the React compiler can't read it leaves as it is, without a word: that component then draws everything anew each time.
test('every component and hook is compiled', () => {
  const known = new Set(readKept())
  const good: string[] = []
  const left: string[] = []
  for (const file of globSync(['src/**/*.tsx', 'src/**/use-*.ts'])) {
    if (file.includes('.test.')) continue
    const source = readFileSync(file, 'utf8')
    const mark = createHash('sha256').update(`${version} ${file}\n${source}`).digest('base64')
    const before = left.length
    if (!known.has(mark)) left.push(...leftOut(file, source))
    if (left.length === before) good.push(mark)
  }
  mkdirSync(join(kept, '..'), { recursive: true })
  writeFileSync(kept, JSON.stringify(good))
  expect(left).toEqual([])
}, 120_000)

function leftOut(file: string, source: string): string[] {
  const left: string[] = []
  const logEvent = (_file: string | null, { kind, fnLoc, detail }: Event) => {
    if (kind === 'CompileError') left.push(`${file}:${fnLoc?.start.line} ${detail?.reason}`)
  }
  transformSync(source, {
    filename: file,
    configFile: false,
    code: false,
    parserOpts: { plugins: ['typescript', 'jsx'] },
    plugins: [['react-compiler', { panicThreshold: 'none', logger: { logEvent } }]],
  })
  return left
}

function readKept(): string[] {
  try {
    return JSON.parse(readFileSync(kept, 'utf8'))
  } catch {
    return []
  }
}
