import { type ChildProcess, spawn } from 'node:child_process'
import { createInterface } from 'node:readline'
import { hasPath, setPaths } from '@/core/paths'
import type { SampleLife } from './sample-life'

/** A hundred screens take a minute, and several where other work has the machine. */
const LONGEST_MS = 900_000

let sample: ChildProcess
let life: SampleLife

beforeAll(async () => {
  sample = spawn(process.execPath, ['scripts/phone/sample-life.ts'], { stdio: ['pipe', 'pipe', 'inherit'] })
  // The packages take as long to load as the person to make.
  require('./app')
  for await (const line of createInterface({ input: sample.stdout as NodeJS.ReadableStream })) {
    if (!line.startsWith('{')) continue
    life = JSON.parse(line)
    break
  }
  if (!life) throw new Error('The sample person could not be made')
  Object.assign(process.env, life.settings)
}, LONGEST_MS)

afterAll(() => void sample.stdin?.end())

test(
  "each screen draws with the phone's own files, and shows what the sample person has",
  async () => {
    // The app reads its settings as it starts.
    const { backend } = require('@/core/data/backend')
    await backend.auth.setSession(life.session)
    require('@/shell/route-files')
    const app = require('./app').startApp()
    app.open('/health/why')
    const wrong: string[] = await app.see('Why Wendlow asks for it')
    for (const { path, says } of life.screens) {
      await app.go(path)
      for (const problem of [...(await app.see(says)), ...app.listen()]) wrong.push(`${path}: ${problem}`)
    }
    expect(wrong).toEqual([])
  },
  LONGEST_MS,
)

test('no screen is left out', () => {
  const { ctx } = require('expo-router/_ctx')
  const missing = ctx.keys().filter((key: string) => {
    setPaths([key])
    return !/_layout|\+not-found|login/.test(key) && !life.screens.some(({ path }) => hasPath(path))
  })
  expect(missing).toEqual([])
})
