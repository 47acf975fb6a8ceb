import { Component, type ComponentType, lazy, type ReactNode, Suspense } from 'react'
import { inOrder, joined } from '@/core/joins'
import type { PlacedCard, PlaceName, Places } from '@/core/places'

/** What features put at a place of this page, by name. */
export const cardsAt = <P extends PlaceName>(place: P): Record<string, PlacedCard<Places[P]>> =>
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
  if (card.when && !card.when(facts)) return null
  const Card = componentOf(card)
  return (
    <CardGuard>
      <Card {...facts} />
    </CardGuard>
  )
}

const components = new WeakMap<object, ComponentType<object>>()

/** The same at each drawing: another one would begin the card anew. */
function componentOf<Facts>(placed: PlacedCard<Facts>): ComponentType<Facts> {
  const known =
    components.get(placed) ?? lazy(async () => ({ default: await placed.card() }) as { default: ComponentType })
  components.set(placed, known)
  return known as ComponentType<Facts>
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
