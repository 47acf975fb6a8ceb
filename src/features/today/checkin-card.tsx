import { lazy, type ReactNode, Suspense, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { makeTries } from '@/core/data/tries'
import { clockTime } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { saveCheckin } from '@/features/moods/checkin-save'
import { type CheckinRow, takeBackCheckin } from '@/features/moods/checkin-store'
import { MoodGrid } from '@/features/moods/mood-grid'
import { isMood, MOOD_LABEL, type Mood, moodEmoji } from '@/features/moods/mood-rules'
import { HelpLink } from '@/features/moods/support/help-link'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import { success, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
import { Card, CardHead } from '@/ui/notebook/card'
import { LinkText } from '@/ui/screen/words'

/** Comes right after the first screen: it must be there when the connection isn't. */
const CheckinSheet = lazy(() =>
  import('@/features/moods/checkin-sheet').then((file) => ({ default: file.CheckinSheet })),
)

type Props = {
  uid: string
  /** Today's newest check-in. */
  latest: CheckinRow | null
  onSaved: (row: CheckinRow) => void
  onGone: (id: string) => void
}

/** One tap says how somebody is. */
export function CheckinCard({ uid, latest, onSaved, onGone }: Props) {
  const [again, setAgain] = useState(false)
  const [saving, setSaving] = useState<Mood | null>(null)
  /** A tap whose answer got lost may be stored all the same: what soon follows for that mood goes under the same id. */
  const [tries] = useState(() => makeTries(uuidv4))
  const [failed, setFailed] = useState<{ mood: Mood; id: string } | null>(null)
  const [justSaved, setJustSaved] = useState<CheckinRow | null>(null)
  const [editing, setEditing] = useState(false)

  const pick = async (mood: Mood) => {
    if (saving) return
    setSaving(mood)
    const id = tries.begin(mood, Date.now())('checkin')
    const row = await saveCheckin(uid, { mood, energy: null, tags: [], note: '', source: 'today' }, id)
    setSaving(null)
    if (!row) {
      warn()
      setFailed({ mood, id })
      return
    }
    success()
    tries.done(mood)
    setJustSaved(row)
    setAgain(false)
    onSaved(row)
    toast.show({
      text: `Checked in: ${MOOD_LABEL[mood]}`,
      undo: async () => {
        if (!(await takeBackCheckin(uid, id))) throw new Error('The check-in is still there')
        onGone(id)
      },
    })
  }

  const isOwn = latest !== null && latest.id === justSaved?.id
  return (
    <Card>
      <CardHead title="How are you right now?" />
      {latest && !again ? (
        <Said checkin={latest}>
          {isOwn && <HelpLink mood={latest.mood} />}
          <View style={styles.links}>
            {isOwn && <LinkText label="Add more" onPress={() => setEditing(true)} />}
            <LinkText label="Check in again" tone="quiet" onPress={() => setAgain(true)} />
          </View>
        </Said>
      ) : (
        <View style={styles.grid}>
          <MoodGrid onPick={pick} saving={saving} delay={200} />
        </View>
      )}
      <Suspense fallback={null}>
        <CheckinSheet
          uid={uid}
          mood={failed?.mood ?? null}
          triedId={failed?.id}
          onClose={() => setFailed(null)}
          onSaved={(row) => {
            setFailed(null)
            tries.done(row.mood)
            setAgain(false)
            onSaved(row)
          }}
        />
        <CheckinSheet
          uid={uid}
          mood={editing && isMood(justSaved?.mood) ? justSaved.mood : null}
          saved={justSaved}
          onClose={() => setEditing(false)}
          onSaved={(row) => {
            setEditing(false)
            setJustSaved(row)
            onSaved(row)
          }}
        />
      </Suspense>
    </Card>
  )
}

/** What was said, and below it what can be done with it. */
function Said({ checkin: { mood, at }, children }: { checkin: CheckinRow; children: ReactNode }) {
  const look = useNotebook()
  return (
    <View style={styles.said}>
      <AnimatedEmoji emoji={moodEmoji(mood) ?? '🙂'} size={26} play={false} />
      <View style={styles.words}>
        <Text style={face(look, 'medium', 15, { lineHeight: 21 })}>
          {`Checked in at ${clockTime(at)} · ${isMood(mood) ? MOOD_LABEL[mood] : mood}`}
        </Text>
        {children}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  grid: { marginTop: 4, marginHorizontal: -8, marginBottom: -4 },
  said: { flexDirection: 'row', gap: 12, marginTop: 8 },
  words: { flex: 1, gap: 10, marginTop: 2 },
  links: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 20, rowGap: 12 },
})
