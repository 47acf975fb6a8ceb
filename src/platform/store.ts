import { SQLiteStorage } from 'expo-sqlite/kv-store'

/**
 * The phone's key-value store. Every function may reject (a full disk, a damaged file): "saved" is said only after the
 * write has succeeded.
 */
const storage = new SQLiteStorage('wendlow.store')

export const store = {
  get: (key: string): Promise<string | null> => storage.getItemAsync(key),

  set: (key: string, value: string): Promise<void> => storage.setItemAsync(key, value),

  async setMany(entries: [key: string, value: string][]): Promise<void> {
    for (const [key, value] of entries) await storage.setItemAsync(key, value)
  },

  async remove(...keys: string[]): Promise<void> {
    for (const key of keys) await storage.removeItemAsync(key)
  },

  async keys(prefix = ''): Promise<string[]> {
    return (await storage.getAllKeysAsync()).filter((key) => key.startsWith(prefix))
  },
}
