import { createHash } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import subsetFont from 'subset-font'
import { madeOnce } from '../tools/folders.ts'
import { allIcons, usedSigns } from './signs.ts'

const require = createRequire(import.meta.url)
const FACES = ['400Regular', '500Medium', '600SemiBold', '700Bold', '800ExtraBold']

const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, step) => String.fromCodePoint(first + step)).join('')

/** What every English text needs, and what only names and other languages do: a browser asks for it when it appears. */
const PLAIN = `${range(0x20, 0x7e)}\u00a0·×–—‘’“”…•`
const ACCENTED = range(0xa1, 0x24f) + range(0x1e00, 0x1eff) + range(0x20a0, 0x20c0)

/**
 * The fonts of the browser app: a folder of WOFF2 files, and `fonts.css` that names them as the app does. A build has only
 * the icons in use; a development server has all, because a new one may be named at any moment.
 */
export async function webFonts(icons: 'used' | 'all'): Promise<string> {
  const used = usedSigns()
  const names = icons === 'all' ? Object.keys(allIcons) : used.icons
  const made = createHash('sha256')
    .update(readFileSync(import.meta.filename))
    .update(used.signs)
    .update(`${names}`)
  return madeOnce(`fonts-${made.digest('hex').slice(0, 16)}`, async (folder) => {
    const plain = unique(PLAIN + used.signs)
    const accented = [...unique(ACCENTED)].filter((sign) => !plain.includes(sign)).join('')
    const rules = await Promise.all([
      ...FACES.flatMap((face) => [letters(folder, face, 'plain', plain), letters(folder, face, 'accented', accented)]),
      iconRules(folder, names),
    ])
    writeFileSync(join(folder, 'fonts.css'), rules.join('\n'))
  })
}

async function letters(folder: string, face: string, part: string, text: string): Promise<string> {
  const family = `BricolageGrotesque_${face}`
  const font = readFileSync(require.resolve(`@expo-google-fonts/bricolage-grotesque/${face}/${family}.ttf`))
  const url = await save(folder, `${family}-${part}`, font, text)
  return `@font-face{font-family:${family};font-display:swap;src:url(${url}) format("woff2");unicode-range:${ranges(text)}}`
}

/** `src/ui/icon.web.tsx` marks an element with the icon's name, and these rules draw it. */
async function iconRules(folder: string, names: string[]): Promise<string> {
  const set = dirname(require.resolve('@expo/vector-icons/package.json'))
  const font = readFileSync(join(set, 'build/vendor/react-native-vector-icons/Fonts/Ionicons.ttf'))
  const signs = names.map((name) => String.fromCodePoint(allIcons[name] ?? 0))
  const url = await save(folder, 'icons', font, signs.join(''))
  const rules = names.map((name, at) => `[data-icon=${name}]:before{content:"${signs[at]}"}`)
  return [`@font-face{font-family:icons;font-display:block;src:url(${url}) format("woff2")}`, ...rules].join('\n')
}

async function save(folder: string, name: string, font: Buffer, text: string): Promise<string> {
  // Without the glyphs that only small capitals, fractions and the like would call for.
  const smaller = await subsetFont(font, text, { targetFormat: 'woff2', noLayoutClosure: true })
  const hash = createHash('md5').update(smaller).digest('hex')
  writeFileSync(join(folder, `${name}.${hash}.woff2`), smaller)
  return `/fonts/${name}.${hash}.woff2`
}

/** The signs as CSS names them: "U+41-5a,U+e9". */
function ranges(text: string): string {
  const codes = [...text].map((sign) => sign.codePointAt(0) ?? 0).sort((a, b) => a - b)
  const starts = codes.filter((code, at) => codes[at - 1] !== code - 1)
  const ends = codes.filter((code, at) => codes[at + 1] !== code + 1)
  const hex = (code = 0) => code.toString(16)
  return starts.map((code, at) => (ends[at] === code ? `U+${hex(code)}` : `U+${hex(code)}-${hex(ends[at])}`)).join(',')
}

const unique = (text: string) => [...new Set(text)].join('')
