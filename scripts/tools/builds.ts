import { createHash } from 'node:crypto'
import { cpSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants } from 'node:zlib'
import { webFonts } from '../fonts/web-fonts.ts'
import { expo } from './expo.ts'
import { exists, filesIn, madeOnce, ROOT } from './folders.ts'

const SOURCES = [
  'src',
  'assets',
  'public/index.html',
  'scripts/fonts',
  'scripts/empty-app',
  'app.config.ts',
  '.env',
  'babel.config.js',
  'metro.config.js',
  'metro.pieces.js',
  'package-lock.json',
]
const COMPRESSED = /\.(js|css|html|json|svg|ttf|map)$/
const brotli = promisify(brotliCompress)

/** The folder of the browser app as the sources stand now, built if nobody has built it yet. */
export const webBuild = (): Promise<string> =>
  madeOnce(`web-${sourcesHash()}`, async (aside) => {
    const [fonts] = await Promise.all([webFonts('used'), exported(ROOT, 'web', aside)])
    addFonts(aside, fonts)
    await compress(aside)
  })

/** The phone's, compiled for its engine. */
export const androidBuild = (): Promise<string> =>
  madeOnce(`android-${sourcesHash()}`, (aside) => exported(ROOT, 'android', aside))

/** An app without anything in it, built in the same way, to measure ours against. */
export const emptyBuild = (platform: 'web' | 'android'): Promise<string> =>
  madeOnce(`empty-${platform}-${sourcesHash()}`, async (aside) => {
    await exported(join(ROOT, 'scripts/empty-app'), platform, aside)
    await compress(aside)
  })

/** As a release for phones is built, what tells where an error came from stands beside the code and not in it. */
const exported = (project: string, platform: string, to: string) =>
  expo(
    project,
    'export',
    '--platform',
    platform,
    '--output-dir',
    to,
    ...(platform === 'android' ? ['--source-maps'] : []),
  )

/** The rules stand in the page itself: the browser knows of the fonts before it has read any code. */
function addFonts(folder: string, fonts: string): void {
  // The development server's own stand in `public/`, which the build has copied.
  rmSync(join(folder, 'fonts'), { recursive: true, force: true })
  cpSync(fonts, join(folder, 'fonts'), { recursive: true })
  const page = join(folder, 'index.html')
  const rules = readFileSync(join(fonts, 'fonts.css'), 'utf8')
  writeFileSync(
    page,
    readFileSync(page, 'utf8').replace(/<link rel="stylesheet"[^>]*>/, () => `<style>${rules}</style>`),
  )
}

function sourcesHash(): string {
  const hash = createHash('sha256')
  for (const source of SOURCES.map((name) => join(ROOT, name)).filter(exists)) {
    for (const file of statSync(source).isDirectory() ? filesIn(source) : [source]) {
      if (/\.(test|gen)\.tsx?$/.test(file)) continue
      hash.update(file.slice(ROOT.length)).update(readFileSync(file))
    }
  }
  for (const name of Object.keys(process.env).sort()) {
    if (name.startsWith('EXPO_PUBLIC_')) hash.update(`${name}=${process.env[name]}`)
  }
  return hash.digest('hex').slice(0, 16)
}

async function compress(folder: string): Promise<void> {
  const params = { [constants.BROTLI_PARAM_QUALITY]: 9 }
  const files = filesIn(folder).filter((file) => COMPRESSED.test(file))
  await Promise.all(
    files.map(async (file) => writeFileSync(`${file}.br`, await brotli(readFileSync(file), { params }))),
  )
}
