/** @jest-environment jsdom */
import { act, createElement } from 'react'
import { type Joins, setFeatures } from '@/core/joins'
import { PlacedCards } from './placed-cards'

const { createRoot } = require('react-dom/client')

const saying = (word: string) => async () => (facts: { circleId: string }) => `${word} ${facts.circleId}. `

const joins: Joins[] = [
  { cards: { circle: { 'not in the table': { card: saying('new') }, last: { card: saying('last') } } } },
  { cards: { today: { elsewhere: { card: async () => () => 'elsewhere' } } } },
  {
    cards: {
      circle: {
        first: { card: saying('first') },
        hidden: { when: ({ title }) => title !== 'Tea', card: () => Promise.reject(new Error('asked for its code')) },
        broken: {
          card: async () => () => {
            throw new Error('broken')
          },
        },
      },
    },
  },
]

test('cards of several features stand in the order of the table, and a broken one takes no other along', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  const complaints = jest.spyOn(console, 'error').mockImplementation()
  setFeatures({ joins: () => joins, daySources: async () => [] })
  const page = document.createElement('div')
  const root = createRoot(page)
  const facts = { uid: 'ann', circleId: '7', title: 'Tea' }
  await act(async () =>
    root.render(createElement(PlacedCards<'circle'>, { place: 'circle', facts, order: ['first', 'broken', 'last'] })),
  )
  expect(page.textContent).toBe('first 7. last 7. new 7. ')
  act(() => root.unmount())
  complaints.mockRestore()
})
