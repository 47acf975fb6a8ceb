import { ask } from './data/answer'
import { backend } from './data/backend'

/** What the operator set for everybody, by its key. A value may be anything. */
export type PublicConfig = Record<string, unknown>

/** Null when it couldn't be read. */
export async function loadConfig(): Promise<PublicConfig | null> {
  const answer = await ask<unknown>(backend.rpc('public_config'))
  const config = answer.state === 'ready' ? answer.value : null
  return typeof config === 'object' && !Array.isArray(config) ? (config as PublicConfig | null) : null
}
