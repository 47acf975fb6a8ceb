import { openQuickLog } from '@/features/today/quick-log/quick-log-host'
import type { IconName } from '@/ui/icon'

type Tab = {
  /** The route file's name in the group of tabs. */
  name: string
  path: string
  title: string
  text: string
  icon: IconName
  outline: IconName
  /** What holding the tab does, with the text that says so. */
  hold?: { hint: string; act: () => void }
}

export const TABS: Tab[] = [
  { name: 'two', path: '/two', title: 'Feed', text: 'tabs.feed', icon: 'albums', outline: 'albums-outline' },
  {
    name: 'index',
    path: '/',
    title: 'Today',
    text: 'tabs.today',
    icon: 'today',
    outline: 'today-outline',
    hold: { hint: 'quick.hint', act: openQuickLog },
  },
  { name: 'journal', path: '/journal', title: 'Journal', text: 'tabs.journal', icon: 'book', outline: 'book-outline' },
  {
    name: 'circles',
    path: '/circles',
    title: 'Circles',
    text: 'tabs.circles',
    icon: 'people',
    outline: 'people-outline',
  },
  {
    name: 'messages',
    path: '/messages',
    title: 'Chats',
    text: 'tabs.chats',
    icon: 'chatbubbles',
    outline: 'chatbubbles-outline',
  },
]
