import type { IconName } from '@/ui/icon'

/** What the quick log offers. The key is the text's. */
export type QuickLogShortcut = {
  key: string
  icon: IconName
  /** Without one the moods are shown. */
  href?: string
  /** Only offered once this table can be read. */
  table?: string
}

export const SHORTCUTS: QuickLogShortcut[] = [
  { key: 'quick.page', icon: 'create-outline', href: '/diary' },
  { key: 'quick.mood', icon: 'happy-outline', table: 'mood_checkins' },
  { key: 'quick.habit', icon: 'checkbox-outline', href: '/habits' },
  { key: 'quick.water', icon: 'water-outline', href: '/health/water', table: 'water_logs' },
  { key: 'quick.sleep', icon: 'moon-outline', href: '/health/sleep', table: 'sleep_logs' },
  { key: 'quick.workout', icon: 'barbell-outline', href: '/activity?log=1' },
  { key: 'quick.walk', icon: 'walk-outline', href: '/walk' },
  { key: 'quick.food', icon: 'restaurant-outline', href: '/food?add=1' },
  { key: 'quick.skin', icon: 'sparkles-outline', href: '/skincare?checkin=1', table: 'routines' },
  { key: 'quick.money', icon: 'wallet-outline', href: '/money?add=1', table: 'money_entries' },
  { key: 'quick.letter', icon: 'mail-outline', href: '/letters?compose=1' },
  { key: 'quick.thought', icon: 'chatbox-ellipses-outline', href: '/thoughts' },
  { key: 'quick.type', icon: 'text-outline', href: '/logbook' },
]
