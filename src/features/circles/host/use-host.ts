import { useLoad } from '@/core/data/use-load'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { loadHostDuties, loadHostSettings } from './host-store'

/** What the host can do here; null while that isn't known, or while nobody could read its posts. */
export const useHostDuties = () => useLoad(hasPath('/chat/x') ? 'host duties' : null, loadHostDuties).data

/** What a circle has set up, for as long as it is `wanted`. Both sheets show it, and each hears what the other saves. */
export function useHostSettings(circleId: string, wanted = true) {
  const uid = useUserId()
  return useLoad(uid && wanted ? `host:${uid}:${circleId}` : null, () => loadHostSettings(circleId), [
    'circle_bot_settings',
  ])
}
