import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { useBlank } from '@/core/data/first-look'
import { isoDay } from '@/core/days'
import type { TodayFacts } from '@/core/places'
import { AsNeeded } from '@/ui/as-needed'
import { Close } from '@/ui/notebook/close'
import { CardGuard, cardsAt, Placed } from '@/ui/placed-cards'
import { Unseen, useTogether, WAITING } from '@/ui/together'
import { GAP, KeptRoom, useRooms } from './kept-room'
import { FIRST_CARDS, LATER_CARDS, type TodaySlot } from './today-cards'
import type { TodayView } from './use-today-view'

/** Today's own cards wait for no scrolling: what they show is loaded with the screen. */
const AT_ONCE = LATER_CARDS.findIndex(({ name }) => name === 'habits') + 1
/** Shortly before a new phone shows the first cards, whether all have come or not. */
const SLOW_MS = 2400
/** Comes when it is needed, and stands high whenever that is. */
const ALWAYS_HIGH = 'support'

/** Today's cards: its own, and those that other features put there. */
export function TodayStack({ today }: { today: TodayView }) {
  const placed = cardsAt('today')
  const facts = factsOf(today)
  const rooms = useRooms(today)
  const [late, setLate] = useState<TodaySlot[]>([])
  const findLate = () =>
    setLate(FIRST_CARDS.filter(({ name, card }) => !card && name !== ALWAYS_HIGH && !rooms.isThere(name)))
  const draw = (slots: TodaySlot[], keepsRoom = false) =>
    slots.map(({ name, when, card }) => {
      if (when && !when(today)) return null
      const other = placed[name]
      if (card) return <CardGuard key={name}>{card(today)}</CardGuard>
      if (!other) return null
      if (!keepsRoom) return <Placed key={name} card={other} facts={facts} />
      const room = rooms.heightOf(name)
      return (
        <KeptRoom key={name} height={rooms.waits ? room : 0} onHeight={(height) => rooms.note(name, height)}>
          <Placed card={other} facts={{ ...facts, height: Math.max(0, room - GAP) }} />
        </KeptRoom>
      )
    })
  const named = new Set([...FIRST_CARDS, ...LATER_CARDS].map(({ name }) => name))
  const others = Object.keys(placed).flatMap((name) => (named.has(name) ? [] : { name }))
  const { begun, isNewPhone, journal, moods } = today.data
  const Cards = isNewPhone ? CardsTogether : CardsAsTheyCome
  return (
    <Close.Provider value={true}>
      {begun && (
        <Cards
          isKnown={!journal.loading && !moods.waiting}
          onSlow={findLate}
          first={draw([...FIRST_CARDS.filter((slot) => !late.includes(slot)), ...late], true)}
          later={today.painted && <AsNeeded first={AT_ONCE}>{draw([...LATER_CARDS, ...others])}</AsNeeded>}
        />
      )}
    </Close.Provider>
  )
}

type CardsProps = { isKnown: boolean; onSlow: () => void; first: ReactNode; later: ReactNode }

/** What the phone kept stands there at once, and keeps its place. */
const CardsAsTheyCome = ({ first, later }: CardsProps) => (
  <>
    {first}
    {later}
  </>
)

/**
 * Without that, each card above "Write today" would push it away from under the finger. On a slow line the page waits for some
 * of them no longer: these come below it.
 */
function CardsTogether({ isKnown, onSlow, first, later }: CardsProps) {
  const waits = useTogether()
  useBlank(!isKnown)
  const tellSlow = useEffectEvent(onSlow)
  useEffect(() => {
    if (!waits) return
    const timer = setTimeout(() => tellSlow(), SLOW_MS)
    return () => clearTimeout(timer)
  }, [waits])
  return (
    <>
      {waits && WAITING}
      <Unseen when={waits}>{first}</Unseen>
      {!waits && later}
    </>
  )
}

function factsOf({
  uid,
  date,
  family,
  heavy,
  support,
  holdSupport,
  suggestion,
  quiet,
  moodKnown,
  pages,
  page,
  data,
}: TodayView): TodayFacts {
  const joined = data.profile.data?.created_at
  return {
    uid,
    date,
    family,
    heavy,
    support,
    holdSupport,
    suggestion,
    quiet,
    moodKnown: moodKnown && pages !== null,
    settings: data.settings.known,
    hasPage: !!page,
    habits: data.habits.data?.habits ?? [],
    habitWritten: data.habits.written,
    joinedOn: joined ? isoDay(new Date(joined)) : null,
    height: 0,
  }
}
