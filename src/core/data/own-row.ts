import { anyTable } from './backend'
import { isMissingSchema } from './missing-circles'

/** These columns of the person's own row, and their drawn mark. `marks`: whether the server knows of marks yet. */
export async function readOwnRow(uid: string, columns: string) {
  const read = (wanted: string) => anyTable('users').select(wanted).eq('id', uid).maybeSingle()
  const newest = await read(`${columns}, avatar_mark`)
  const marks = !isMissingSchema(newest.error)
  return { ...(marks ? newest : await read(columns)), marks }
}
