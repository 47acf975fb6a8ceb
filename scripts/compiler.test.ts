import { globSync, readFileSync } from 'node:fs'
import { transformSync } from '@babel/core'

type Event = { kind: string; fnLoc?: { start: { line: number } }; detail?: { reason?: string } }

// What the React compiler can't read it leaves as it is, without a word: that component then draws everything anew each time.
test('every component and hook is compiled', () => {
  const left: string[] = []
  for (const file of globSync(['src/**/*.tsx', 'src/**/use-*.ts'])) {
    const logEvent = (_file: string | null, { kind, fnLoc, detail }: Event) => {
      if (kind === 'CompileError') left.push(`${file}:${fnLoc?.start.line} ${detail?.reason}`)
    }
    transformSync(readFileSync(file, 'utf8'), {
      filename: file,
      configFile: false,
      code: false,
      parserOpts: { plugins: ['typescript', 'jsx'] },
      plugins: [['react-compiler', { panicThreshold: 'none', logger: { logEvent } }]],
    })
  }
  expect(left).toEqual([])
}, 60_000)
