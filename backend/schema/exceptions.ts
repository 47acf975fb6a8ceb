import { readdirSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'

/**
 * What a feature's tables and procedures may do that no other's may, each with its reason: in a file beside the SQL, named
 * like it, `300-circles.exceptions.ts`. Tests find these files by their names.
 */
export type Exceptions = {
  /** What a stranger reaches, in the words of `access.test.ts`: "public_circles(text,integer): answers". */
  open?: Record<string, string>
  /** Tables that name a person, and of which the copy of their data has nothing. */
  notCopied?: Record<string, string>
}

/** Those of all files together. */
export function exceptions(which: keyof Exceptions): Record<string, string> {
  const folder = join(process.cwd(), 'backend/schema')
  // Tests can't `import()` a name that is only known now.
  const load = createRequire(join(folder, 'any.ts'))
  const files = readdirSync(folder).filter((name) => name.endsWith('.exceptions.ts'))
  return Object.assign({}, ...files.map((name) => load(join(folder, name)).default[which]))
}
