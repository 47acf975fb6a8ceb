import { inCircle, tried } from '@/core/data/write-trials'
import { createBill } from './bills-store'

export default [
  tried('circle_bills.title', {
    before: async (people) => ({ circleId: await inCircle.before(people), payer: people.other.id }),
    shut: (people, { circleId }) => inCircle.shut(people, circleId),
    make: ({ at: { circleId, payer }, uid, id, words }) =>
      createBill({
        id,
        circleId,
        title: words,
        currency: 'USD',
        totalMinor: 500,
        paidBy: payer,
        parts: [{ userId: uid, shareMinor: 500 }],
      }),
  }),
]
