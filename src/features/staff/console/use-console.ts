/*
 * Turns a staff member's permissions into three flags and starts the console's loads accordingly.
 * The queue is loaded for everyone; the other loads depend on a flag, which also decides whether
 * they take part in the joint refresh and reload.
 */
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { can, type StaffMember } from '@/features/safety/my-staff'
import { loadCases, loadKept } from '../child-safety/child-safety-store'
import { loadQueue } from '../queue/queue-store'
import { loadConfig, loadStats } from './console-store'

/** All that the first page loads by what a role allows, so that pulling it down loads all of it anew. */
export function useConsole(staff: StaffMember) {
  const uid = useUserId()
  const readsMembers = can(staff, 'members.read')
  const hasLane = can(staff, 'reports.child_safety')
  const hasControls = can(staff, 'safety.raid_mode') || can(staff, 'config.kill_switch')
  const queue = useLoad(`staff-queue:${uid}`, loadQueue, ['reports'])
  // Hooks can't be called conditionally, so each `useLoad` runs at every render and a null key
  // marks a load that isn't wanted.
  const stats = useLoad(readsMembers ? 'staff-stats' : null, loadStats)
  const config = useLoad(hasControls ? 'staff-config' : null, loadConfig, ['moderation_actions'])
  const cases = useLoad(hasLane ? 'child-safety' : null, loadCases)
  const kept = useLoad(hasLane ? 'child-safety-kept' : null, loadKept)
  // Uses the same flags as the keys above; the two must change together, or a refresh would reach
  // a load without a key.
  const all = [
    queue,
    ...(readsMembers ? [stats] : []),
    ...(hasControls ? [config] : []),
    ...(hasLane ? [cases, kept] : []),
  ]
  return {
    queue,
    stats,
    config: hasControls ? config : null,
    lane: hasLane ? { cases, kept } : null,
    refreshing: all.some(({ refreshing }) => refreshing),
    refresh: () => Promise.all(all.map(({ refresh }) => refresh())),
    reload: () => Promise.all(all.map(({ reload }) => reload())),
  }
}

export type Console = ReturnType<typeof useConsole>
