import { readFileSync } from 'node:fs'
import { parseEnv } from 'node:util'

const settings = { ...parseEnv(readFileSync('.env', 'utf8')), ...process.env }
const isOn = (name: string) => settings[`EXPO_PUBLIC_${name}`] === '1'

/** What the app of this run was built with. */
export const built = {
  offlineWrites: isOn('OFFLINE_WRITES'),
  hardDays: isOn('MIND_COPY_APPROVED'),
}
