export const tabs = {
  'tabs.feed': 'Feed',
  'tabs.today': 'Today',
  'tabs.journal': 'Journal',
  'tabs.circles': 'Circles',
  'tabs.chats': 'Chats',
}
