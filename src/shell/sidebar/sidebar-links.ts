import type { IconName } from '@/ui/icon'

export type SidebarLink = {
  /** The label's text; the line under it has the same key with ".sub". */
  text: string
  icon: IconName
  href: string
}

export const SECTIONS: { text: string; links: SidebarLink[] }[] = [
  {
    text: 'sidebar.section.bodyDay',
    links: [
      { text: 'sidebar.activity', icon: 'pulse-outline', href: '/activity' },
      { text: 'sidebar.health', icon: 'heart-outline', href: '/health' },
      { text: 'sidebar.workout', icon: 'barbell-outline', href: '/workout' },
      { text: 'sidebar.food', icon: 'restaurant-outline', href: '/food' },
      { text: 'sidebar.habits', icon: 'repeat-outline', href: '/habits' },
      { text: 'sidebar.routine', icon: 'sunny-outline', href: '/routine' },
      { text: 'sidebar.todo', icon: 'checkbox-outline', href: '/todo' },
      { text: 'sidebar.skincare', icon: 'water-outline', href: '/skincare' },
      { text: 'sidebar.money', icon: 'wallet-outline', href: '/money' },
    ],
  },
  {
    text: 'sidebar.section.makeKeep',
    links: [
      { text: 'sidebar.writing', icon: 'create-outline', href: '/writing' },
      { text: 'sidebar.letters', icon: 'mail-outline', href: '/letters' },
      { text: 'sidebar.friends', icon: 'people-outline', href: '/friends' },
      { text: 'sidebar.library', icon: 'library-outline', href: '/library' },
    ],
  },
  {
    text: 'sidebar.section.lookBack',
    links: [
      { text: 'sidebar.year', icon: 'grid-outline', href: '/year' },
      { text: 'sidebar.progress', icon: 'trending-up-outline', href: '/progress' },
    ],
  },
  {
    text: 'sidebar.section.together',
    links: [
      { text: 'sidebar.streaks', icon: 'flame-outline', href: '/streaks' },
      { text: 'sidebar.visions', icon: 'flag-outline', href: '/teams' },
      { text: 'sidebar.plans', icon: 'calendar-outline', href: '/plans' },
      { text: 'sidebar.thoughts', icon: 'chatbox-ellipses-outline', href: '/thoughts' },
      { text: 'sidebar.communities', icon: 'people-circle-outline', href: '/communities' },
    ],
  },
  {
    text: 'sidebar.section.searchAlerts',
    links: [
      { text: 'sidebar.search', icon: 'search-outline', href: '/search' },
      { text: 'sidebar.notifications', icon: 'notifications-outline', href: '/notifications' },
    ],
  },
]

export const LINKS = SECTIONS.flatMap(({ links }) => links)

// These stand outside the sections and are never pinned.
export const ADMIN: SidebarLink = { text: 'sidebar.admin', icon: 'shield-checkmark-outline', href: '/admin' }
export const SETTINGS: SidebarLink = { text: 'sidebar.settings', icon: 'settings-outline', href: '/settings' }
