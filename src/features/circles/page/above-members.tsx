import { type ComponentRef, type ReactNode, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { Icon } from '@/ui/icon'
import { PrintedButton } from '@/ui/notebook-kit'
import { PlacedCards } from '@/ui/placed-cards'
import { SectionLabel, Soft } from '@/ui/screen-kit'
import { BoardCard } from '../board/board-card'
import { FirstHabitCard } from '../board/first-habit-card'
import { isMuted } from '../circle-mutes'
import { SharedGoals } from '../goals/shared-goals'
import { VisibilityBadge } from '../joining/visibility-badge'
import { MemberSheet } from '../members/member-sheet'
import { DailyPrompt } from '../question/daily-prompt'
import { useOpenChat } from './chat-action'
import type { Circle } from './circle-store'
import { InviteCard } from './invite-card'
import { KindChip } from './kind-chip'

type Props = {
  circle: Circle
  /** What the page was opened with. */
  notice: ReactNode
  /** The question is to be answered at once. */
  focus: boolean
  /** Told how to find out where the question stands, as soon as there is something to answer, and when it moves. */
  onQuestion: (top: () => number) => void
}

/** What a circle does together, above the list of its members. */
export function AboveMembers({ circle, notice, focus, onQuestion }: Props) {
  const uid = useUserId()
  const { id, name, members, myRole } = circle
  const openChat = useOpenChat(circle)
  const [showing, setShowing] = useState(false)
  const place = useRef<ComponentRef<typeof View>>(null)
  const isReady = useRef(false)
  // A layout's own numbers are wrong in a browser, which scrolls to the field within what isn't shown yet.
  const topOf = () => (place.current as { offsetTop?: number } | null)?.offsetTop ?? 0
  const tell = () => {
    if (focus && isReady.current) onQuestion(topOf)
  }
  const tellReady = () => {
    isReady.current = true
    tell()
  }
  const question = (afterAnswer?: ReactNode) => (
    <View ref={place} onLayout={tell}>
      <DailyPrompt circleId={id} focus={focus} onReady={tellReady} afterAnswer={afterAnswer} />
    </View>
  )
  return (
    <>
      <Facts circle={circle} />
      {notice}
      {circle.habit ? (
        <BoardCard circleId={id} />
      ) : (
        <>
          {question(hasPath('/chat/x') && <PrintedButton label="Open chat" onPress={openChat} />)}
          <FirstHabitCard circleId={id} />
        </>
      )}
      <KindChip circleId={id} />
      {circle.habit && question()}
      <PlacedCards place="circle" facts={{ uid, circleId: id, title: name }} order={[]} />
      <InviteCard circleId={id} />
      <SharedGoals circleId={id} />
      {members.length > 1 ? (
        <SectionLabel
          text="Members"
          right={myRole === 'owner' ? 'Manage' : 'All'}
          label={myRole === 'owner' ? 'Manage members' : 'All members'}
          onPress={() => setShowing(true)}
        />
      ) : (
        <SectionLabel text="Members" />
      )}
      <MemberSheet circleId={id} visible={showing} onClose={() => setShowing(false)} />
    </>
  )
}

/** The line under the title: how many are in it, and who can join. */
function Facts({ circle: { memberCount, visibility, mutedUntil } }: { circle: Circle }) {
  const look = useNotebook()
  return (
    <View style={styles.facts}>
      <View style={styles.fact}>
        <Icon name="person-outline" size={14} color={look.inkSoft} />
        <Soft size={13.5} text={`${memberCount} ${memberCount === 1 ? 'member' : 'members'}`} />
      </View>
      {visibility && <VisibilityBadge visibility={visibility} large />}
      {isMuted(mutedUntil) && hasPath('/chat/x') && (
        <View style={styles.fact}>
          <Icon name="notifications-off-outline" size={14} color={look.inkSoft} />
          <Soft size={13.5} text="Muted" />
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  facts: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 12, rowGap: 4, marginBottom: 14 },
  fact: { flexDirection: 'row', alignItems: 'center', gap: 5 },
})
