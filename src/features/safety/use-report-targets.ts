import { useLoad } from '@/core/data/use-load'
import { reportTargetTypes } from './report-store'

/** What the server takes reports of; null while that isn't known. Offer a report only of what is in it. */
export const useReportTargets = (): ReadonlySet<string> | null => useLoad('report targets', reportTargetTypes).data
