import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useSafeAreaFrame, useSafeAreaInsets } from 'react-native-safe-area-context'
import type { ChatFacts, ToolPanel } from '@/core/chat-places'
import { withValue } from '@/core/data/answer'
import { failureWords } from '@/core/data/failure-words'
import { flushOutbox, type OutboxItem } from '@/core/data/outbox'
import { useKeptText } from '@/core/data/use-kept-text'
import { useOutbox } from '@/core/data/use-outbox'
import { uuidv4 } from '@/core/ids'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { canModerate } from '@/features/circles/members/members-store'
import { ReportButton } from '@/features/safety/report-button'
import { useTermsGate } from '@/features/safety/terms-gate'
import { useReportTargets } from '@/features/safety/use-report-targets'
import { TalkList } from '@/ui/chat/talk-list'
import { success, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
import { Sheet } from '@/ui/motion-kit'
import { CloseButton } from '@/ui/notebook-kit'
import { LinkText, RowError, SheetTitle, Soft, useLastPress } from '@/ui/screen-kit'
import { confirmAction, LoadError } from '@/ui/states'
import { KeepDays } from './keep-days'
import { makeNotePlayer } from './note-player'
import { NoteRow } from './note-row'
import { NowPlaying } from './now-playing'
import { openPanels, sayNote, TERMS, WALKIE_NOTE, type WaitingNote } from './sending'
import { TalkButton } from './talk-button'
import { useNotes } from './use-notes'
import { useTalking } from './use-talking'
import { useTight } from './use-tight'
import { lengthWords, PLACES, type WalkieNote } from './walkie-rules'
import { removeNote } from './walkie-store'

const TALL = 0.82
/** On a short screen, so that the notes keep their room whatever is told below them. */
const TALLER = 0.94
/** The strip above, by which the sheet is dragged. */
const GRAB = 26

const WAITS = "Couldn't send yet. It's saved and will go when you're back online."

/** Short voices of a chat, heard in the order in which they were said. */
export function WalkiePanel({ visible, onClose, ...chat }: ChatFacts & ToolPanel) {
  return (
    <Sheet bare visible={visible} onClose={onClose}>
      <Walkie chat={chat} onClose={onClose} />
    </Sheet>
  )
}

type Props = { chat: ChatFacts; onClose: () => void }

function Walkie({ chat: facts, onClose }: Props) {
  const { uid, chat: place, members, role, title } = facts
  const look = useNotebook()
  const { height } = useSafeAreaFrame()
  const { bottom } = useSafeAreaInsets()
  const { isShort } = useTight()
  const [news, say] = useState<string | null>(null)
  const [playing, setPlaying] = useState<WalkieNote | null>(null)
  const [speed, setSpeed] = useState(1)
  const [reported, setReported] = useState<string | null>(null)
  const [way, keepWay] = useKeptText('wendlow:walkie:tap-to-talk')
  const isTap = way === '1'
  const gate = useTermsGate(uid)
  const targets = useReportTargets()

  const [player] = useState(() =>
    makeNotePlayer((now) => {
      setPlaying(now.playing)
      if (now.failed) say("Couldn't play that note.")
    }),
  )
  /** What was said last doesn't wait while it is on its way, nor once it is there. */
  const [underWay, setUnderWay] = useState<string | null>(null)
  /** The list may not have been read since. */
  const [hasSaid, setHasSaid] = useState(false)
  const { load, notes: all, isMissing, reloadHidden } = useNotes(uid, place, player.add)
  /** They are out of sight from the press on, also for whoever closes the panel and opens it again. */
  const removed = useLastPress<boolean>('walkie removed', {
    failed: { otherwise: "Couldn't remove that note. Try again." },
    stored: (id, isGone) =>
      isGone && load.change((now) => withValue(now, (value) => value.filter((note) => note.id !== id))),
  })
  const notes = all?.filter(({ id }) => !removed.shown(id, false, load.readBefore))
  const waiting = useOutbox(uid)
    .items.filter((item): item is OutboxItem<WaitingNote> => item.kind === WALKIE_NOTE)
    .filter(({ key, data }) => data.place.id === place.id && !data.isRefused && key !== underWay)
  // Said before the panel was opened again.
  if (waiting.length > 0 && !hasSaid) setHasSaid(true)

  // On a slow line it has gone after all.
  const message = news === WAITS && waiting.length === 0 ? null : news

  /** Whoever has closed the panel while they spoke hears of it, too. */
  const isOpen = useRef(true)
  const tellOf = (words: string) => (isOpen.current ? say(words) : toast.show({ text: words, ms: 5000 }))

  const said = async (uri: string, ms: number) => {
    const id = uuidv4()
    setUnderWay(id)
    setHasSaid(true)
    const how = await sayNote(uid, place, uri, ms, id)
    if (how === 'sent') return success()
    // It stands among those that wait from now on.
    if (how === 'under way') return setUnderWay(null)
    warn()
    if (typeof how === 'string') setUnderWay(null)
    if (typeof how === 'object') setHasSaid(false)
    if (how !== 'needs terms') tellOf(how === 'waiting' ? WAITS : how.refused)
    else if (!isOpen.current) tellOf(TERMS)
  }
  useEffect(() => void flushOutbox(uid), [uid])
  // Also of what was said on an earlier visit: by itself it would wait for ever.
  const withoutTerms = waiting.filter(({ data }) => data.needsTerms).length
  const askForTerms = useEffectEvent(() => {
    say(TERMS)
    void gate.withTerms(() => {
      say(null)
      return flushOutbox(uid)
    })
  })
  useEffect(() => {
    if (withoutTerms > 0) askForTerms()
  }, [withoutTerms])
  const talking = useTalking({
    player,
    tooShort: isTap ? 'Too short to send.' : 'Hold to talk, then let go to send.',
    say,
    onSaid: said,
  })
  const { leave: endTalk, state } = talking
  // Whoever closes the panel while they speak has said it.
  useEffect(() => {
    isOpen.current = true
    openPanels.add(place.id)
    return () => {
      isOpen.current = false
      openPanels.delete(place.id)
      endTalk()
      player.close()
    }
  }, [endTalk, player, place.id])

  const nameOf = ({ senderId, senderName }: WalkieNote) => {
    if (senderId === uid) return 'You'
    if (place.kind === 'dm' && senderId === place.peerId) return title
    return members.find(({ id }) => id === senderId)?.name ?? senderName ?? 'Someone'
  }
  const remove = (note: WalkieNote) => {
    const forWhom =
      place.kind === 'circle' ? "It's removed for everyone in the circle." : "It's removed for both of you."
    confirmAction('Remove this walkie note?', forWhom, 'Remove', async () => {
      setHasSaid(false)
      if (await removed.press(note.id, false, true, () => removeNote(uid, place, note.id))) player.drop(note.id)
    })
  }
  const { report } = PLACES[place.kind]
  const row = (note: WalkieNote) => (
    <>
      <NoteRow
        note={note}
        name={nameOf(note)}
        isPlaying={playing?.id === note.id}
        onPress={() => {
          say(null)
          player.press(note)
        }}
        onHold={note.senderId === uid ? () => remove(note) : undefined}
        onReport={note.senderId !== uid && targets?.has(report) ? () => setReported(note.id) : undefined}
      />
      <RowError text={removed.errorOf(note.id)} />
    </>
  )
  const isBusy = state !== 'idle'
  return (
    <View style={[styles.panel, { height: height * (isShort ? TALLER : TALL) - GRAB, paddingBottom: bottom + 12 }]}>
      <View style={styles.head}>
        <View style={styles.title}>
          <SheetTitle text="Walkie" />
          {!isShort && <Soft size={13.5} text="Notes play in the order they were said." />}
        </View>
        <CloseButton onPress={onClose} />
      </View>
      <NowPlaying
        note={playing && { name: nameOf(playing), length: lengthWords(playing.durationMs) }}
        speed={speed}
        onSpeed={(next) => {
          setSpeed(next)
          player.setSpeed(next)
        }}
      />
      <View style={styles.list}>
        {notes && notes.length > 0 ? (
          <TalkList rows={notes} renderRow={row} gap={0} />
        ) : (
          <View style={styles.middle}>
            {notes ? (
              !hasSaid && (
                <Soft
                  text={`No walkie notes yet. ${isTap ? 'Tap' : 'Hold'} the button to say something.`}
                  style={styles.empty}
                />
              )
            ) : isMissing ? (
              <Soft text={failureWords({ state: 'missing' })} />
            ) : load.failed ? (
              <LoadError compact title="Couldn't load the walkie notes" onRetry={load.reload} />
            ) : (
              <ActivityIndicator color={look.inkSoft} aria-label="Loading" />
            )}
          </View>
        )}
      </View>
      <View style={[styles.foot, { borderColor: look.line }]}>
        {message && (
          <Text role="alert" aria-live="polite" style={face(look, 'medium', 13.5, styles.message)}>
            {message}
          </Text>
        )}
        {waiting.length > 0 && (
          <Soft
            size={13}
            text={waiting.length === 1 ? '1 note waiting to send.' : `${waiting.length} notes waiting to send.`}
          />
        )}
        <TalkButton talking={talking} isTap={isTap} disabled={!notes} />
        <LinkText
          tone="quiet"
          label={isTap ? 'Use hold to talk' : 'Use tap to talk'}
          disabled={isBusy}
          onPress={() => keepWay(isTap ? '0' : '1')}
          style={styles.way}
        />
        <View style={styles.days}>
          <KeepDays place={place} canManage={canModerate(role)} />
        </View>
      </View>
      <ReportButton
        targetType={report}
        targetId={reported ?? undefined}
        open={reported !== null}
        onDone={() => setReported(null)}
        onReported={() => {
          if (reported) player.drop(reported)
          void reloadHidden()
        }}
      />
      {gate.termsSheet}
    </View>
  )
}

const styles = StyleSheet.create({
  panel: { flexShrink: 1 },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 12, paddingHorizontal: 20, paddingBottom: 12 },
  title: { flex: 1, gap: 2 },
  list: { flex: 1, minHeight: 0, paddingHorizontal: 4, paddingTop: 4 },
  middle: { flex: 1, justifyContent: 'center', alignItems: 'center', paddingHorizontal: 20 },
  empty: { maxWidth: 260, textAlign: 'center' },
  foot: { alignItems: 'center', gap: 8, borderTopWidth: 1, paddingTop: 10, paddingHorizontal: 20 },
  message: { lineHeight: 19, textAlign: 'center' },
  // Nothing moves under the finger once they are known.
  days: { minHeight: 30, justifyContent: 'center' },
  way: { alignSelf: 'center', paddingVertical: 2 },
})
