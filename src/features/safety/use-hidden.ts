import { useLoad } from '@/core/data/use-load'
import { loadHidden } from './hide-list'

/** What somebody has reported and sees no more. Each load is a set of its own, or no screen would notice what is new in it. */
export const useHidden = (uid: string) =>
  useLoad(uid && `hidden:${uid}`, async (): Promise<ReadonlySet<string>> => new Set(await loadHidden(uid)))
