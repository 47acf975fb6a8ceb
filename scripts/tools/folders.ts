import { mkdirSync, mkdtempSync, readdirSync, renameSync, rmSync, statSync, utimesSync } from 'node:fs'
import { join } from 'node:path'

const KEEP_HOURS = 12

export const ROOT = join(import.meta.dirname, '../..')

/** What can be made again: builds, the test browser, data folders that are thrown away. Git ignores it. */
export const CACHE = join(ROOT, '.build')

/** A new empty folder of this run's own. It goes when the process ends. */
export function scratchFolder(name: string): string {
  mkdirSync(CACHE, { recursive: true })
  const folder = mkdtempSync(join(CACHE, `${name}-`))
  process.on('exit', () => rmSync(folder, { recursive: true, force: true }))
  return folder
}

/**
 * A folder of the cache that is made once and then shared. Several runs may want it at the same moment: each makes its
 * own aside, and the first to finish puts it in place.
 */
export async function madeOnce(name: string, make: (folder: string) => Promise<void>): Promise<string> {
  const folder = join(CACHE, name)
  if (exists(folder)) {
    const now = new Date()
    utimesSync(folder, now, now)
    return folder
  }
  forgetOld()
  const aside = scratchFolder(`making-${name}`)
  await make(aside)
  try {
    renameSync(aside, folder)
  } catch (error) {
    if (!exists(folder)) throw error
  }
  return folder
}

export function exists(path: string): boolean {
  return statSync(path, { throwIfNoEntry: false }) !== undefined
}

/** What nobody has used for half a day was made for sources that have changed since. */
function forgetOld(): void {
  const oldest = Date.now() - KEEP_HOURS * 3_600_000
  for (const name of exists(CACHE) ? readdirSync(CACHE) : []) {
    const entry = join(CACHE, name)
    const { mtimeMs = Date.now() } = statSync(entry, { throwIfNoEntry: false }) ?? {}
    if (mtimeMs < oldest) rmSync(entry, { recursive: true, force: true })
  }
}

/** All files below a folder, in order. */
export function filesIn(folder: string): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))
    .sort()
}
