import { type Href, useGlobalSearchParams, usePathname, useRouter } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { isoDay } from '@/core/days'
import { joined } from '@/core/joins'
import { hasPath } from '@/core/paths'
import { type NoticeTap, onNoticeTap } from '@/platform/notifications'

/** Opens the screen that a tapped notification names, unless a feature takes the tap for its own. */
export function useNoticeTaps(canOpen: boolean) {
  const router = useRouter()
  const path = usePathname()
  const told = useGlobalSearchParams()
  /** Another copy of the screen in view would lie between the person and where they came from. */
  const open = useEffectEvent((url: string) => {
    const [wanted = '', query = ''] = url.split('?')
    const isHere = decodeURIComponent(wanted) === decodeURIComponent(path)
    if (!isHere || isOfAnotherDay(told, query) || !query.split('&').every((one) => isTold(told, one))) {
      router.push(url as Href)
    }
  })
  useEffect(() => {
    if (!canOpen) return
    return onNoticeTap(async (tap) => {
      const url = tap.content.data?.url
      if (await isTaken(tap)) return
      // Only the app's own screens: a push message is no reason to open a web page, or one that isn't there.
      if (typeof url === 'string' && hasPath(url)) open(url)
    })
  }, [canOpen])
}

/** What names no day is about today, and yesterday's page may be the one in view. */
const isOfAnotherDay = (told: Record<string, unknown>, query: string): boolean =>
  ['date', 'week'].some((name) => told[name] && told[name] !== isoDay(new Date()) && !query.includes(`${name}=`))

function isTold(told: Record<string, unknown>, one: string): boolean {
  const [name = '', value = ''] = one.split('=').map(decodeURIComponent)
  return name === '' || told[name] === value
}

async function isTaken(tap: NoticeTap): Promise<boolean> {
  for (const take of joined('noticeButtons')) {
    if (await take(tap).catch(() => false)) return true
  }
  return false
}
