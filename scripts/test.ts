import './tools/manners.ts'
import { androidBuild } from './tools/builds.ts'
import { type Done, run } from './tools/run.ts'

// Everything that can be tried on this machine, one after another, as each part uses the whole of it.
const parts: [name: string, play: () => Promise<Done>][] = [
  ['types and lint', () => run('scripts/check.ts')],
  ['unit tests', () => run('scripts/unit.ts')],
  ["the phone's bundle", androidBundle],
  ['journeys', () => run('scripts/journeys.ts')],
]

let passed = 0
let failed = 0
for (const [name, play] of parts) {
  const begun = Date.now()
  const { ok, said } = await play()
  // Each part ends by saying how much of it passed.
  const [, good = '0', bad = '0'] = /(\d+) passed, (\d+) failed$/.exec(said) ?? []
  passed += Number(good)
  failed += ok ? 0 : Math.max(1, Number(bad))
  const seconds = Math.round((Date.now() - begun) / 1000)
  console.log(ok ? `✓ ${name}: ${good} passed in ${seconds} s` : `✗ ${name}\n${said}\n`)
}
console.log(`${passed} passed, ${failed} failed`)
process.exit(failed === 0 ? 0 : 1)

/** The code that a phone runs, compiled for its engine. */
async function androidBundle(): Promise<Done> {
  try {
    await androidBuild()
    return { ok: true, said: '1 passed, 0 failed' }
  } catch (error) {
    return { ok: false, said: (error as Error).message }
  }
}
