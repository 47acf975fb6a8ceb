import './tools/manners.ts'
import { spawnSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { exists, ROOT, scratchFolder } from './tools/folders.ts'

// The tests beside the sources: all of them, or those whose path holds a word (npm run unit -- habits).
const results = join(scratchFolder('unit'), 'results.json')
const jest = join(ROOT, 'node_modules/jest/bin/jest.js')
const args = ['--json', `--outputFile=${results}`, ...process.argv.slice(2)]
const { status } = spawnSync(process.execPath, [jest, ...args], { cwd: ROOT, stdio: ['ignore', 'ignore', 'inherit'] })

if (exists(results)) {
  const { numPassedTests, numFailedTests, numRuntimeErrorTestSuites } = JSON.parse(readFileSync(results, 'utf8'))
  console.log(`${numPassedTests} passed, ${numFailedTests + numRuntimeErrorTestSuites} failed`)
}
process.exit(status ?? 1)
