import { anyTable } from '@/core/data/backend'
import { isMissingSchema, noteMissing } from '@/core/data/missing-circles'

/** A circle whose members may read the pages that somebody keeps private. */
export type SharedCircle = { circleId: string; name: string }

const shares = () => anyTable('circle_diary_shares')

/** "missing": this server shares with no circle by itself. Null: it couldn't be told. */
export async function loadMyShares(uid: string): Promise<SharedCircle[] | 'missing' | null> {
  const { data, error } = await shares().select('circle_id').eq('user_id', uid)
  if (isMissingSchema(error)) {
    noteMissing('diary sharing per circle')
    return 'missing'
  }
  if (error) return null
  const ids: string[] = data.map((share: { circle_id: string }) => share.circle_id)
  if (ids.length === 0) return []
  const circles = await anyTable('circles').select('id, name').in('id', ids)
  if (circles.error) return null
  const names = new Map<string, string>(circles.data.map(({ id, name }: { id: string; name: string }) => [id, name]))
  return ids.map((circleId) => ({ circleId, name: names.get(circleId) ?? 'A circle' }))
}

/** Whether any circle may read somebody's private pages. */
export async function sharingAnywhere(uid: string): Promise<boolean | 'missing' | null> {
  const { data, error } = await shares().select('circle_id').eq('user_id', uid).limit(1)
  if (error) return isMissingSchema(error) ? 'missing' : null
  return data.length > 0
}

/** True only when afterwards no circle is left. */
export async function stopSharingEverywhere(uid: string): Promise<boolean> {
  await shares().delete().eq('user_id', uid)
  return (await sharingAnywhere(uid)) === false
}
