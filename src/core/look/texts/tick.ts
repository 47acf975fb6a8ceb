export const tick = {
  'tick.done': 'Done',
  'tick.skipped': 'Skipped today',
  'tick.notDone': 'Not done',
}
