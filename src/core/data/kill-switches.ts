/** What staff can switch off for everybody, by its key in the server's configuration, in the order in which they see it. */
export const KILL_SWITCHES = {
  'feature.calls.enabled': 'Calls',
  'feature.communities.enabled': 'Communities',
  'feature.dms.enabled': 'Direct messages',
  'feature.thoughts.enabled': 'Public thoughts',
  'feature.letters.enabled': 'Letters to others',
  'feature.uploads.chat': 'Chat photos and files',
  'feature.uploads.avatar': 'Profile photos',
  'feature.uploads.journal': 'Journal photos',
} as const
