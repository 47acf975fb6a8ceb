export const load = {
  'load.title': "Couldn't load this",
  'load.sub': 'Check your connection and try again.',
  'load.retry': 'Try again',
  'load.refresh': 'Refresh',
}
