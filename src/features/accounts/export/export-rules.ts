export const gatheringText = (step: number, total: number) =>
  `Gathering your data, ${Math.round((step / total) * 100)}%`

/** What became of a copy that was saved. */
export function savedText(where: string, unread: number): string {
  if (unread === 0) return `Saved to ${where}.`
  const parts = unread === 1 ? 'One part' : `${unread} parts`
  const are = unread === 1 ? 'is' : 'are'
  return `Saved to ${where}. ${parts} could not be read this time and ${are} listed in the file; try again later for a full copy.`
}

/** Named by the day in Greenwich. */
export const fileName = (now: Date) => `wendlow-${now.toISOString().slice(0, 10)}.json`
