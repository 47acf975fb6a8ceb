import { inCircle, tried } from '@/core/data/write-trials'
import { scheduleItem } from './reminders-store'

const soon = () => new Date(Date.now() + 3_600_000)

export default [
  tried('scheduled_items.body', {
    ...inCircle,
    make: ({ id, at, words }) =>
      scheduleItem({ id, kind: 'message', circleId: at, channelId: null, body: words, at: soon() }),
  }),
]
