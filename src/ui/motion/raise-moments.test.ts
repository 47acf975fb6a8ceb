import { store } from '@/platform/store'
import { finishMoment, keptMoment, type MomentCard, receiveMoments, sealMoment } from './raise-moments'

let cards: MomentCard[] = []
beforeEach(async () => {
  cards = []
  receiveMoments((card) => cards.push(card))
  await store.remove('wendlow.sealMoments.v1', 'wendlow.keptCard.lastDay')
})

const seal = (id: string) => sealMoment.show({ id, value: 50, unit: '%', title: id, sub: '' })
const nextDay = () => store.remove('wendlow.keptCard.lastDay')

test('a written page is celebrated once a day', async () => {
  await Promise.all([keptMoment.show({ days: 3 }), keptMoment.show({ days: 4 })])
  expect(cards).toEqual([
    { value: 3, unit: 'in a row', title: "Today's page is kept", sub: '3 days in a row', milestone: false },
  ])
})

test('a milestone of the streak shows once, then the plain card', async () => {
  await keptMoment.show({ days: 7 })
  await nextDay()
  await keptMoment.show({ days: 7 })
  await nextDay()
  await keptMoment.show({ days: 0 })
  expect(cards.map((card) => [card.title, card.unit, card.sub])).toEqual([
    ['A week of pages', 'days', 'Seven days, one page each.'],
    ["Today's page is kept", 'in a row', '7 days in a row'],
    ["Today's page is kept", 'in a row', 'Written and saved'],
  ])
})

test('moments raised together are all remembered, the newest 400', async () => {
  await Promise.all(['a', 'b', 'a', 'b'].map(seal))
  expect(cards.map((card) => card.title)).toEqual(['a', 'b'])
  await Promise.all(Array.from({ length: 399 }, (_, n) => seal(`n${n}`)))
  cards = []
  await seal('b')
  await seal('a')
  expect(cards.map((card) => card.title)).toEqual(['a'])
})

test('finishing and letting go are two moments', async () => {
  const end = (kind: 'finished' | 'letgo') => finishMoment.show({ kind, id: 'plan:1', title: 'Swim' })
  await end('finished')
  await end('letgo')
  await end('letgo')
  expect(cards.map((card) => [card.kicker, card.mark, card.unit])).toEqual([
    ['Finished', 'tick', 'done'],
    ['Let go', 'leaf', 'let go'],
  ])
})

test('a store that fails shows the card all the same', async () => {
  await store.set('wendlow.sealMoments.v1', 'not a list')
  await seal('a')
  await seal('a')
  expect(cards).toHaveLength(2)
})
