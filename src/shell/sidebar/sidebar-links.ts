import { inOrder, joined, type MenuRow } from '@/core/joins'

export type SidebarLink = Pick<MenuRow, 'icon' | 'text' | 'line' | 'table'> & { href: string }

/** The order of the rows. What features bring beyond these follows, each in its section. */
const ORDER = [
  '/activity',
  '/health',
  '/workout',
  '/food',
  '/habits',
  '/routine',
  '/todo',
  '/skincare',
  '/money',
  '/writing',
  '/letters',
  '/friends',
  '/library',
  '/year',
  '/progress',
  '/streaks',
  '/teams',
  '/plans',
  '/thoughts',
  '/communities',
  '/search',
  '/notifications',
]

const ROWS = inOrder(
  joined('menu').flatMap((rows) => Object.entries(rows).map(([href, row]) => ({ href, ...row }))),
  ORDER,
  ({ href }) => href,
)

const NAMES = ['bodyDay', 'makeKeep', 'lookBack', 'together', 'searchAlerts'] satisfies MenuRow['section'][]

export const SECTIONS: { text: string; links: SidebarLink[] }[] = NAMES.map((name) => ({
  text: `sidebar.section.${name}`,
  links: ROWS.filter(({ section }) => section === name),
}))

export const LINKS = SECTIONS.flatMap(({ links }) => links)

// These stand outside the sections and are never pinned.
export const ADMIN: SidebarLink = { text: 'sidebar.admin', icon: 'shield-checkmark-outline', href: '/admin' }
export const SETTINGS: SidebarLink = { text: 'sidebar.settings', icon: 'settings-outline', href: '/settings' }
