import { fileName, gatheringText, savedText } from './export-rules'
import { buildExport, saveExport } from './export-store'

/**
 * The export that runs, or ran last. It belongs to no screen: a person may leave the settings and go on writing. Saving
 * asks for a folder, so it waits until they are back.
 */
export type ExportState = { userId: string; status: string | null; result: string | null }

let state: ExportState = { userId: '', status: null, result: null }
const listeners = new Set<() => void>()

function show(next: ExportState) {
  state = next
  for (const listener of listeners) listener()
}

export const exportState = () => state

export function onExportChange(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** The result belongs to the visit on which it was seen. */
export function forgetResult() {
  if (!state.status && state.result) show({ ...state, result: null })
}

/** Who has the export before their eyes, or nobody. */
let watcher = ''
let wake = () => {}

export function watchExport(userId: string): () => void {
  watcher = userId
  wake()
  return () => {
    watcher = ''
  }
}

/** False: somebody else uses the phone by now. */
async function untilWatchedBy(userId: string): Promise<boolean> {
  while (!watcher) {
    await new Promise<void>((resolve) => {
      wake = resolve
    })
  }
  return watcher === userId
}

let newest: object | undefined

export async function exportMyData(userId: string, email: string | null): Promise<void> {
  if (!userId || (state.status && state.userId === userId)) return
  const run = {}
  newest = run
  const tell = (status: string | null, result: string | null = null) => {
    if (newest === run) show({ userId, status, result })
  }
  tell('Gathering your data')
  try {
    const copy = await buildExport(userId, email, (step, total) => tell(gatheringText(step, total)))
    tell('Saving the file')
    if (!(await untilWatchedBy(userId))) return tell(null)
    const saved = await saveExport(copy.pieces, fileName(new Date()))
    if (saved.ok) tell(null, savedText(saved.where, copy.could_not_read.length))
    else tell(null, saved.cancelled ? null : 'Not saved. Try again.')
  } catch {
    tell(null, 'Not saved. Check your connection and try again.')
  }
}
