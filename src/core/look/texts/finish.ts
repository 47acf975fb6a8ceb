export const finish = {
  'finish.kicker.finished': 'Finished',
  'finish.kicker.letgo': 'Let go',
  'finish.sub.finished': 'Done. That counts.',
  'finish.sub.letgo': 'It stays in Completed. You can pick it up again.',
  'finish.seal.finished': 'done',
  'finish.seal.letgo': 'let go',
}
