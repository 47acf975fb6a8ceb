import { inCircle, tried } from '@/core/data/write-trials'
import { createPoll } from './polls-store'

export default [
  tried('circle_polls.question', {
    ...inCircle,
    make: ({ at, id, words }) =>
      createPoll({
        id,
        circleId: at,
        channelId: null,
        question: words,
        options: ['Yes', 'No'],
        anonymous: false,
        closesAt: null,
      }),
  }),
]
