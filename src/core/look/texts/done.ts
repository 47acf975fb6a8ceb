export const done = {
  'done.counts': 'Done. That counts.',
  'done.seeWeek': 'See this week',
}
