import './tools/manners.ts'
import { readFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { exists, ROOT, scratchFolder } from './tools/folders.ts'
import { run } from './tools/run.ts'

// The tests beside the sources: all of them, or those whose path holds a word (npm run unit -- habits).
// Like a journey, a file that failed is played once more when nothing else runs, and named.
type Results = {
  numPassedTests: number
  numFailedTests: number
  numRuntimeErrorTestSuites: number
  testResults: { name: string; status: string }[]
}

const first = await play(process.argv.slice(2))
let { ok, passed, failed } = first

// More than a few aren't the machine's moods.
if (first.files.length > 0 && first.files.length <= 3 && (await play(['--runTestsByPath', ...first.files])).ok) {
  for (const file of first.files) console.log(`Passed only when played again: ${relative(ROOT, file)}`)
  passed += failed
  failed = 0
  ok = true
}
console.log(`${passed} passed, ${failed} failed`)
process.exit(ok ? 0 : 1)

async function play(asked: string[]) {
  const file = join(scratchFolder('unit'), 'results.json')
  const { ok } = await run('node_modules/jest/bin/jest.js', ['--json', `--outputFile=${file}`, ...asked], {
    show: 'errors',
  })
  if (!exists(file)) return { ok, passed: 0, failed: 1, files: [] }
  const results: Results = JSON.parse(readFileSync(file, 'utf8'))
  const files = results.testResults.filter(({ status }) => status === 'failed').map(({ name }) => name)
  return {
    ok,
    passed: results.numPassedTests,
    failed: results.numFailedTests + results.numRuntimeErrorTestSuites,
    files,
  }
}
