import { Component, type ComponentType, type ReactNode, Suspense, useEffect, useState } from 'react'
import { awaited } from '@/core/data/at-rest'
import { useBlank } from '@/core/data/first-look'
import { inOrder, joined } from '@/core/joins'
import { isMissingCode } from '@/core/lazy'
import type { CardAt, PlacedCard, PlaceName, Places } from '@/core/places'
import { renew } from '@/platform/updates'

/** What features put at a place of this page, by name. */
export const cardsAt = <P extends PlaceName>(place: P): Record<string, CardAt<P>> =>
  Object.assign({}, ...joined('cards').map((cards) => cards[place]))

type Props<P extends PlaceName> = {
  place: P
  /** What the page tells its cards. */
  facts: Places[P]
  /** The order of the cards. Those it doesn't name follow. */
  order: readonly string[]
}

/** The cards of other features at a place of this page. */
export function PlacedCards<P extends PlaceName>({ place, facts, order }: Props<P>) {
  const cards = inOrder(Object.entries(cardsAt(place)), order, ([name]) => name)
  return cards.map(([name, card]) => <Placed key={name} card={card} facts={facts} />)
}

/** One of them. Nothing stands there while it loads. */
export function Placed<Facts extends object>({ card, facts }: { card: PlacedCard<Facts>; facts: Facts }) {
  return !card.when || card.when(facts) ? <Wanted card={card} facts={facts} /> : null
}

const loaded = new WeakMap<object, unknown>()

function Wanted<Facts extends object>({ card, facts }: { card: PlacedCard<Facts>; facts: Facts }) {
  const [Card, setCard] = useState(() => loaded.get(card) as ComponentType<Facts> | undefined)
  const [isGone, setGone] = useState(false)
  useBlank(!Card && !isGone)
  useEffect(() => {
    if (loaded.has(card)) return
    const show = (component: ComponentType<Facts>) => {
      loaded.set(card, component)
      setCard(() => component)
    }
    awaited(card.card()).then(show, (error) => {
      setGone(true)
      if (isMissingCode(error)) void renew()
    })
  }, [card])
  return (
    Card && (
      <CardGuard>
        <Card {...facts} />
      </CardGuard>
    )
  )
}

/** A card that breaks is missing; the others stay. */
export class CardGuard extends Component<{ children: ReactNode }> {
  state = { broken: false }

  static getDerivedStateFromError() {
    return { broken: true }
  }

  render() {
    return this.state.broken ? null : <Suspense fallback={null}>{this.props.children}</Suspense>
  }
}
