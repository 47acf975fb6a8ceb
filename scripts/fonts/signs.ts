import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { filesIn, ROOT } from '../tools/folders.ts'

const require = createRequire(import.meta.url)

/** The icon set's names, each with the sign it stands for. */
export const allIcons: Record<
  string,
  number
> = require('@expo/vector-icons/build/vendor/react-native-vector-icons/glyphmaps/Ionicons.json')

/** What the app's sources hold: the icons that they name, and the signs beyond plain letters. */
export function usedSigns(): { icons: string[]; signs: string } {
  const sources = filesIn(join(ROOT, 'src'))
    .filter((file) => /\.tsx?$/.test(file) && !/\.(test|gen)\.tsx?$/.test(file))
    .map((file) => readFileSync(file, 'utf8'))
    .join('\n')
  const words = new Set(sources.match(/(?<=['"`])[a-z][a-z0-9-]+(?=['"`])/g))
  const signs = new Set(sources.match(/[\u2000-\u2bff]/g))
  return {
    icons: Object.keys(allIcons).filter((name) => words.has(name)),
    signs: [...signs].sort().join(''),
  }
}
