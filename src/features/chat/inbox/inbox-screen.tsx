import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useUserId } from '@/core/session/session'
import { useStepBack } from '@/core/use-step-back'
import { ListPage } from '@/ui/list-page'
import { SkeletonFeed } from '@/ui/motion/press'
import { Chip, QuietButton } from '@/ui/notebook-kit'
import { PlacedCards } from '@/ui/placed-cards'
import { ChipRow, go, Soft } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { ChatRow } from './chat-row'
import { ArchiveHead, ArchiveRow, InboxTitle, LogbookRow } from './inbox-head'
import type { Chat, Filter, Move } from './inbox-rules'
import { MoveSheet } from './move-sheet'
import { useInbox } from './use-inbox'

const FILTERS: [Filter, string][] = [
  ['all', 'All'],
  ['people', 'People'],
  ['circles', 'Circles'],
  ['unread', 'Unread'],
]
const NONE: Record<Exclude<Filter, 'all'>, string> = {
  people: 'No chats with people yet.',
  circles: 'No circle chats yet.',
  unread: "You're all caught up.",
}

/** All of the person's chats, whatever was last said in them first. */
export default function Messages() {
  const uid = useUserId()
  const { load, isMissing, chats, archived, filter, canFilter, setFilter, canPin, move } = useInbox(uid)
  const [inArchive, setInArchive] = useState(false)
  const [held, setHeld] = useState<Chat | null>(null)
  const leaveArchive = () => setInArchive(false)
  useStepBack(inArchive, leaveArchive)

  const begin = () => go('/new-chat')
  const onMove = (chat: Chat, to: Move) => {
    const isLast = archived.length <= 1 && (to === 'unarchive' || (to === 'pin' && canPin))
    if (inArchive && isLast) leaveArchive()
    void move(chat, to)
  }
  const shown = inArchive ? archived : chats

  const none = () => {
    if (isMissing)
      return <EmptyState icon="chatbubbles-outline" title="Not ready yet" subtitle="Chats will be here soon." />
    if (inArchive) return <Nothing text="No archived chats." way="Back to chats" onWay={leaveArchive} />
    if (filter !== 'all') return <Nothing text={NONE[filter]} way="Show all chats" onWay={() => setFilter('all')} />
    if (archived.length > 0)
      return <Nothing text="Every chat is archived. Each one comes back when a new message arrives." />
    return (
      <EmptyState
        icon="chatbubbles-outline"
        title="No chats yet"
        subtitle="Start a chat with someone, or join a circle. Your conversations will live here."
        action={{ label: 'Start a chat', onPress: begin }}
      />
    )
  }
  return (
    <>
      <ListPage
        load={load}
        failed="Couldn't load your chats"
        failedAgain="Couldn't refresh your chats"
        waiting={<SkeletonFeed count={5} />}
        lead={<InboxTitle uid={uid} onNew={begin} />}
        together
        above={
          inArchive ? (
            <ArchiveHead onBack={leaveArchive} />
          ) : (
            <>
              <LogbookRow />
              <PlacedCards place="chats" facts={{ uid }} order={['bot chats', 'bots']} />
              {canFilter && (
                <ChipRow style={styles.filters}>
                  {FILTERS.map(([key, label]) => (
                    <Chip key={key} small label={label} selected={key === filter} onPress={() => setFilter(key)} />
                  ))}
                </ChipRow>
              )}
            </>
          )
        }
        data={shown}
        renderItem={({ item }) => <ChatRow chat={item} onHold={() => setHeld(item)} />}
        ListFooterComponent={
          <>
            {load.data && shown.length === 0 && none()}
            {!inArchive && archived.length > 0 && (
              <ArchiveRow count={archived.length} onOpen={() => setInArchive(true)} />
            )}
          </>
        }
      />
      <MoveSheet chat={held} canPin={canPin} onMove={onMove} onClose={() => setHeld(null)} />
    </>
  )
}

type NothingProps = { text: string; way?: string; onWay?: () => void }

function Nothing({ text, way, onWay }: NothingProps) {
  return (
    <View style={styles.nothing}>
      <Soft text={text} />
      {way && onWay && <QuietButton label={way} onPress={onWay} />}
    </View>
  )
}

const styles = StyleSheet.create({
  filters: { marginTop: 8, marginBottom: 6 },
  nothing: { alignItems: 'center', gap: 14, paddingVertical: 36 },
})
