import { forgetCopiesOf } from '@/core/data/copies'

/**
 * The phone keeps a day's lines as they read, and shows them while it is offline. What was hidden or deleted goes from there
 * with the whole copy of its day, or of all days. They are kept anew when they are next opened.
 */
export const forgetDayCopies = async (uid: string, date = ''): Promise<void> => {
  await Promise.all([`day:${date}`, 'today:lines'].map((copies) => forgetCopiesOf(uid, copies)))
}
