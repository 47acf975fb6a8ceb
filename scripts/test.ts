import './tools/manners.ts'
import { androidBuild, webBuild } from './tools/builds.ts'
import { type Done, run } from './tools/run.ts'

// The bundles take long on one core or two: they are made beside the other parts. The journeys find theirs finished.
const bundles = webBuild()
  .then(androidBuild)
  .then(
    () => ({ ok: true, said: '1 passed, 0 failed' }),
    (error: Error) => ({ ok: false, said: error.message }),
  )

// Everything that can be tried on this machine, one part after another, as each uses the whole of it.
const parts: [name: string, play: () => Promise<Done>][] = [
  ['types and lint', () => run('scripts/check.ts')],
  ['unit tests', () => run('scripts/unit.ts')],
  ["the phone's bundle", () => bundles],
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
  if (ok) for (const [line] of said.matchAll(/^Passed only when .*$/gm)) console.log(`  ${line}`)
}
console.log(`${passed} passed, ${failed} failed`)
process.exit(failed === 0 ? 0 : 1)
