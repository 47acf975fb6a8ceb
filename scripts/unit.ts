import './tools/manners.ts'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { exists, scratchFolder } from './tools/folders.ts'
import { run } from './tools/run.ts'

// The tests beside the sources: all of them, or those whose path holds a word (npm run unit -- habits).
const results = join(scratchFolder('unit'), 'results.json')
const asked = ['--json', `--outputFile=${results}`, ...process.argv.slice(2)]
const { ok } = await run('node_modules/jest/bin/jest.js', asked, { show: 'errors' })

if (exists(results)) {
  const { numPassedTests, numFailedTests, numRuntimeErrorTestSuites } = JSON.parse(readFileSync(results, 'utf8'))
  console.log(`${numPassedTests} passed, ${numFailedTests + numRuntimeErrorTestSuites} failed`)
}
process.exit(ok ? 0 : 1)
