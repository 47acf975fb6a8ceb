import { type ComponentRef, type ReactNode, Suspense, useEffect, useEffectEvent, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { readDraft } from '@/core/data/drafts'
import { pressOnce } from '@/core/data/presses'
import { clockTime } from '@/core/days'
import { lazy } from '@/core/lazy'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { saveCheckin } from '@/features/moods/checkin-save'
import { type CheckinRow, checkinDraftKey, takeBackCheckin } from '@/features/moods/checkin-store'
import { MoodGrid } from '@/features/moods/mood-grid'
import { isMood, MOOD_LABEL, type Mood, moodEmoji } from '@/features/moods/mood-rules'
import { HelpLink } from '@/features/moods/support/help-link'
import { hearNext } from '@/platform/ear'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import { success, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
import { Card, CardHead } from '@/ui/notebook/card'
import { LinkText } from '@/ui/screen/words'

/** Comes right after the first screen: it must be there when the connection isn't. */
const CheckinSheet = lazy(() =>
  import('@/features/moods/checkin-sheet').then((file) => ({ default: file.CheckinSheet })),
)

/** So long the moods stay once one is saved, and after each further tap there: the next would press what comes up from below. */
const SETTLES_MS = 800

type Props = {
  uid: string
  /** Today's newest check-in. */
  latest: CheckinRow | null
  /** All of today's. */
  checkins: readonly CheckinRow[]
  onSaved: (row: CheckinRow) => void
  onGone: (id: string) => void
}

/** One tap says how somebody is. */
export function CheckinCard({ uid, latest, checkins, onSaved, onGone }: Props) {
  const [again, setAgain] = useState(false)
  const [saving, setSaving] = useState<Mood | null>(null)
  const [settling, setSettling] = useState<Mood | null>(null)
  const settles = useRef<ReturnType<typeof setTimeout>>(undefined)
  const [failed, setFailed] = useState<{ mood: Mood; id: string } | null>(null)
  /** The check-ins that were said here, the newest last. */
  const [own, setOwn] = useState<readonly string[]>([])
  const [editing, setEditing] = useState<CheckinRow | null>(null)
  const { begun, look } = useBegun(uid, checkins)

  const settle = (mood: Mood) => {
    setSettling(mood)
    clearTimeout(settles.current)
    settles.current = setTimeout(() => setSettling(null), SETTLES_MS)
  }
  const pick = async (mood: Mood) => {
    if (saving) return
    setSaving(mood)
    let id = ''
    const write = (pressId: string) => {
      id = pressId
      return saveCheckin(uid, { mood, energy: null, tags: [], note: '', source: 'today' }, id)
    }
    const saved = await pressOnce(`checkin ${uid} ${mood}`, 'mood_checkins', write)
    setSaving(null)
    if (saved.state !== 'ready') {
      warn()
      setFailed({ mood, id })
      return
    }
    success()
    const row = saved.value
    settle(mood)
    setOwn((ids) => [...ids, row.id])
    setAgain(false)
    onSaved(row)
    toast.show({
      text: `Checked in: ${MOOD_LABEL[mood]}`,
      undo: async () => {
        const gone = await takeBackCheckin(uid, row.id)
        if (gone.state === 'ready') {
          onGone(row.id)
          setEditing((now) => (now?.id === row.id ? null : now))
        }
        return gone
      },
    })
  }

  const isOwn = latest !== null && (own.includes(latest.id) || latest.id === begun?.id)
  return (
    <Card>
      <CardHead title="How are you right now?" />
      {latest && !again && !settling ? (
        <Said checkin={latest} isNew={latest.id === own.at(-1)}>
          {isOwn && <HelpLink mood={latest.mood} />}
          <View style={styles.links}>
            {isOwn && <LinkText label="Add more" onPress={() => setEditing(latest)} />}
            <LinkText label="Check in again" tone="quiet" onPress={() => setAgain(true)} />
            {begun && begun.id !== latest.id && isMood(begun.mood) && (
              <LinkText
                label={`Your words on ${MOOD_LABEL[begun.mood]} aren't saved yet`}
                onPress={() => setEditing(begun)}
              />
            )}
          </View>
        </Said>
      ) : (
        <View onTouchStart={() => settling && settle(settling)} style={styles.grid}>
          <MoodGrid onPick={pick} saving={saving ?? settling} delay={200} />
        </View>
      )}
      <Suspense fallback={null}>
        <CheckinSheet
          uid={uid}
          mood={failed?.mood ?? null}
          triedId={failed?.id}
          onClose={() => setFailed(null)}
          onSaved={(row) => {
            setAgain(false)
            onSaved(row)
          }}
        />
        <CheckinSheet
          uid={uid}
          mood={isMood(editing?.mood) ? editing.mood : null}
          saved={editing}
          onClose={() => setEditing(null)}
          onSaved={(row) => {
            setOwn((ids) => (ids.includes(row.id) ? ids : [row.id, ...ids]))
            onSaved(row)
            void look()
          }}
          onLeft={look}
        />
      </Suspense>
    </Card>
  )
}

/** The check-in for which the phone keeps words that weren't saved: they can be found again after a new start, too. */
function useBegun(uid: string, checkins: readonly CheckinRow[]) {
  const [id, setId] = useState<string | null>(null)
  const look = async () => {
    const drafts = await Promise.all(checkins.map((checkin) => readDraft(checkinDraftKey(uid, checkin))))
    setId(checkins.find((_, place) => drafts[place])?.id ?? null)
  }
  const find = useEffectEvent(look)
  const ids = `${checkins.map((checkin) => checkin.id)}`
  useEffect(() => {
    if (ids) void find()
  }, [ids])
  return { begun: checkins.find((checkin) => checkin.id === id) ?? null, look }
}

/** What was said, and below it what can be done with it. */
function Said({
  checkin: { mood, at },
  isNew,
  children,
}: {
  checkin: CheckinRow
  isNew: boolean
  children: ReactNode
}) {
  const look = useNotebook()
  const words = useRef<ComponentRef<typeof Text>>(null)
  // It takes the place of the moods, with the one that was pressed.
  useEffect(() => {
    if (isNew) hearNext(words.current)
  }, [isNew])
  return (
    <View style={styles.said}>
      <AnimatedEmoji emoji={moodEmoji(mood) ?? '🙂'} size={26} play={false} />
      <View style={styles.words}>
        <Text ref={words} style={face(look, 'medium', 15, { lineHeight: 21 })}>
          {`Checked in at ${clockTime(at)} · ${isMood(mood) ? MOOD_LABEL[mood] : mood}`}
        </Text>
        {children}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  grid: { marginHorizontal: -8, marginVertical: -4 },
  said: { flexDirection: 'row', gap: 12 },
  words: { flex: 1, gap: 10, marginTop: 2 },
  links: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 20, rowGap: 12 },
})
