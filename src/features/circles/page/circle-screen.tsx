import { useRef, useState } from 'react'
import { useToday } from '@/core/day/use-today'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { KeptWords } from '@/ui/kept-words'
import { ListPage } from '@/ui/list-page'
import { PageHeader } from '@/ui/notebook-kit'
import type { RecyclingListRef } from '@/ui/recycling-list'
import { goBack } from '@/ui/screen-kit'
import { awayWords, currentAway } from '../away/away-rules'
import { parseUnsaved } from '../create-circle'
import { goalKey } from '../goals/goal-form'
import { asHabitSource } from '../habit-rules'
import { type CircleMember, canModerate } from '../members/members-store'
import { answerKey } from '../question/use-question'
import { useMembership } from '../use-membership'
import { AboveMembers } from './above-members'
import { BelowMembers } from './below-members'
import { CardsAhead } from './cards-ahead'
import { ChatAction } from './chat-action'
import type { Circle } from './circle-store'
import { MemberRow } from './member-row'
import { RemoveDialog } from './remove-dialog'
import { RenameAction } from './rename-action'
import { UnsavedNotice } from './unsaved-notice'
import { CircleShown, useCircle } from './use-circle'

type Params = { id: string; name?: string; answer?: string; unsaved?: string; wantHabit?: string; wantSource?: string }

/** One circle: what it keeps together, who is in it, and how it is set. */
export default function CircleDetail() {
  const { id = '', ...told } = useParams<Params>()
  return <CirclePage key={id} id={id} told={told} />
}

/** The cards have drawn themselves by then. */
const BEFORE_SCROLL_MS = 60
/** For as long the question is followed while the cards above it still grow. */
const FOLLOWED_MS = 1500
const ABOVE_QUESTION = 8

function CirclePage({ id, told }: { id: string; told: Omit<Params, 'id'> }) {
  const uid = useUserId()
  const today = useToday()
  const load = useCircle(id)
  const { show, reload } = load
  const circle = load.data?.circle ?? null
  useMembership(uid, circle && id)
  const [removing, setRemoving] = useState<CircleMember | null>(null)

  const list = useRef<RecyclingListRef<CircleMember>>(null)
  const followed = useRef<{ top?: () => number; until: number; timer?: ReturnType<typeof setTimeout> }>({ until: 0 })
  const showQuestion = (top: () => number) => {
    const { until, timer } = followed.current
    if (until && Date.now() > until) return
    clearTimeout(timer)
    const scroll = () => list.current?.scrollToOffset({ offset: Math.max(0, top() - ABOVE_QUESTION), animated: true })
    followed.current = { top, until: until || Date.now() + FOLLOWED_MS, timer: setTimeout(scroll, BEFORE_SCROLL_MS) }
  }
  /** Before its cards show, the page is too short to be scrolled. */
  const showItAgain = () => {
    if (followed.current.top) showQuestion(followed.current.top)
  }
  const awayOf = ({ id: userId }: CircleMember): string | null => {
    const span = currentAway(circle?.away ?? [], userId, today)
    return span && [awayWords(span, today), span.note].filter(Boolean).join(': ')
  }
  const members = circle?.members ?? []
  const ticked = new Set((circle?.ticks ?? []).filter(({ date }) => date === today).map(({ userId }) => userId))
  return (
    <CircleShown.Provider value={{ ...load, id }}>
      {load.loading && <CardsAhead circleId={id} />}
      <ListPage
        ref={list}
        onContentSizeChange={showItAgain}
        header={<Header circle={circle} title={circle?.name ?? told.name ?? 'Circle'} show={show} />}
        together
        load={load}
        failed="Couldn't load this circle"
        above={
          circle && (
            <AboveMembers
              circle={circle}
              notice={
                <UnsavedNotice
                  circle={circle}
                  unsaved={parseUnsaved(told.unsaved)}
                  wanted={{ name: told.wantHabit ?? '', source: asHabitSource(told.wantSource) }}
                />
              }
              focus={told.answer === '1'}
              onQuestion={showQuestion}
            />
          )
        }
        empty={
          !circle && {
            icon: 'people-outline',
            title: "You aren't in this circle",
            subtitle: 'You may have left it or been removed, or the link is an old one.',
            action: { label: 'Your circles', onPress: () => goBack('/circles') },
          }
        }
        data={members}
        extraData={[ticked, circle]}
        renderItem={({ item, index }) => (
          <MemberRow
            member={item}
            circleId={id}
            uid={uid}
            done={ticked.has(item.id)}
            away={awayOf(item)}
            first={index === 0}
            last={index === members.length - 1}
            onRemove={circle?.myRole === 'owner' ? setRemoving : undefined}
          />
        )}
        ListFooterComponent={
          circle ? (
            <BelowMembers circle={circle} show={show} reload={reload} />
          ) : (
            load.data && (
              <>
                <KeptWords title="Your answer" draft={answerKey(uid, id)} field="text" />
                <KeptWords title="Your goal" draft={goalKey(uid, id)} field={['title', 'action']} />
              </>
            )
          )
        }
      />
      <RemoveDialog circleId={id} member={removing} onClose={() => setRemoving(null)} />
    </CircleShown.Provider>
  )
}

type HeaderProps = { circle: Circle | null; title: string; show: ReturnType<typeof useCircle>['show'] }

const Header = ({ circle, title, show }: HeaderProps) => (
  <PageHeader
    title={title}
    onBack={() => goBack('/circles')}
    right={
      circle && (
        <>
          {canModerate(circle.myRole) && <RenameAction circle={circle} show={show} />}
          {hasPath('/chat/x') && <ChatAction circle={circle} alone={!canModerate(circle.myRole)} />}
        </>
      )
    }
  />
)
