import { keyValues } from './key-values'

const shut = new Set<string>()

/** From now on nothing is written under a key that holds this text: whoever it belongs to has left. */
export const shutKeys = (part: string) => void shut.add(part)
export const openKeys = (part: string) => void shut.delete(part)

function refuseShut(key: string) {
  for (const part of shut) if (key.includes(part)) throw new Error('Nothing is kept under this key any more')
}

/**
 * The phone's key-value store. Every function may reject (a full disk, a damaged file): "saved" is said only after the
 * write has succeeded.
 */
export const store = {
  ...keyValues,

  async set(key: string, value: string): Promise<void> {
    refuseShut(key)
    await keyValues.set(key, value)
  },

  /** All of them or none. */
  async setMany(entries: [key: string, value: string][]): Promise<void> {
    for (const [key] of entries) refuseShut(key)
    await keyValues.setMany(entries)
  },
}
