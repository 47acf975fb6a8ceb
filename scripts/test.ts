import './tools/manners.ts'
import { androidBuild } from './tools/builds.ts'
import { type Done, run } from './tools/run.ts'

// Everything that can be tried on this machine. Each part says at its end how much of it passed.
type Part = { name: string; play: () => Promise<Done> }

const together: Part[] = [
  { name: 'types and lint', play: () => run('scripts/check.ts') },
  { name: 'unit tests', play: () => run('scripts/unit.ts') },
  { name: "the phone's bundle", play: androidBundle },
]
// Last and alone: people are slow, and a machine that is busy with something else would keep them waiting.
const after: Part[] = [{ name: 'journeys', play: () => run('scripts/journeys.ts') }]

let passed = 0
let failed = 0
await Promise.all(together.map(tell))
for (const part of after) await tell(part)
console.log(`${passed} passed, ${failed} failed`)
process.exit(failed === 0 ? 0 : 1)

async function tell({ name, play }: Part): Promise<void> {
  const begun = Date.now()
  const { ok, said } = await play()
  const [, good = '0', bad = '0'] = /(\d+) passed, (\d+) failed$/.exec(said) ?? []
  passed += Number(good)
  failed += ok ? 0 : Math.max(1, Number(bad))
  const seconds = Math.round((Date.now() - begun) / 1000)
  console.log(ok ? `✓ ${name}: ${good} passed in ${seconds} s` : `✗ ${name}\n${said}\n`)
}

async function androidBundle(): Promise<Done> {
  try {
    await androidBuild()
    return { ok: true, said: '1 passed, 0 failed' }
  } catch (error) {
    return { ok: false, said: (error as Error).message }
  }
}
