import {
  accessSync,
  chmodSync,
  constants,
  createReadStream,
  createWriteStream,
  readFileSync,
  writeFileSync,
} from 'node:fs'
import { createRequire } from 'node:module'
import { delimiter, dirname, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { createBrotliDecompress } from 'node:zlib'
import { type Browser, chromium } from 'playwright-core'
import { exists, madeOnce } from './folders.ts'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const require = createRequire(import.meta.url)

/** The browser that tests and pictures use: the one in the setting CHROMIUM, else one on PATH, else a packaged one. */
export async function openBrowser(): Promise<Browser> {
  return chromium.launch({
    executablePath: process.env.CHROMIUM || onPath() || (await packaged()),
    env: { ...process.env, FONTCONFIG_FILE: await fontSettings() },
    args: [
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-quic',
      '--disable-sync',
      '--font-render-hinting=none',
      '--force-color-profile=srgb',
      // A microphone that beeps, which every page may use.
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
    ],
  })
}

function onPath(): string | undefined {
  const folders = String(process.env.PATH).split(delimiter).filter(Boolean)
  const files = NAMES.flatMap((name) => folders.map((folder) => join(folder, name)))
  return files.find(canRun)
}

function canRun(file: string): boolean {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** The package's own unpacking shares one folder between all people of a machine, so it is done here. */
async function packaged(): Promise<string> {
  const packed = join(dirname(require.resolve('@sparticuz/chromium')), '../bin/chromium.br')
  const { version } = JSON.parse(readFileSync(join(packed, '../../package.json'), 'utf8'))
  const folder = await madeOnce(`chromium-${version}`, async (aside) => {
    const program = join(aside, 'chromium')
    await pipeline(createReadStream(packed), createBrotliDecompress(), createWriteStream(program))
    chmodSync(program, 0o755)
  })
  return join(folder, 'chromium')
}

/**
 * The machine's fonts, and an emoji font, which servers and bare systems lack. DejaVu Sans has some faces in black and
 * white, which would come first.
 */
async function fontSettings(): Promise<string> {
  const folder = await madeOnce('fonts', async (aside) => {
    const { convert } = await import('fontverter')
    const files = dirname(require.resolve('@fontsource/noto-color-emoji/package.json'))
    const emoji = readFileSync(join(files, 'files/noto-color-emoji-emoji-400-normal.woff2'))
    writeFileSync(join(aside, 'emoji.ttf'), await convert(emoji, 'sfnt'))
  })
  const settings = join(folder, 'fonts.conf')
  if (!exists(settings)) {
    writeFileSync(
      settings,
      `<?xml version="1.0"?>
<!DOCTYPE fontconfig SYSTEM "fonts.dtd">
<fontconfig>
  <cachedir>${join(folder, 'cache')}</cachedir>
  <dir>${folder}</dir>
  <dir>/usr/share/fonts</dir>
  <dir>/usr/local/share/fonts</dir>
  <dir prefix="xdg">fonts</dir>
  <include ignore_missing="yes">/etc/fonts/conf.d</include>
  <selectfont>
    <rejectfont><pattern><patelt name="family"><string>DejaVu Sans</string></patelt></pattern></rejectfont>
  </selectfont>
</fontconfig>
`,
    )
  }
  return settings
}
