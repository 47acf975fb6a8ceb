import { lazy, Suspense, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { clockTime } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { face, useNotebook } from '@/core/notebook'
import { Text } from '@/core/text'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import { success, warn } from '@/ui/haptics'
import { Card, CardHead } from '@/ui/notebook/card'
import { LinkText } from '@/ui/screen/words'
import { saveCheckin } from './checkin-save'
import type { CheckinRow } from './checkin-store'
import { MoodGrid } from './mood-grid'
import { isMood, MOOD_LABEL, type Mood, moodEmoji } from './mood-rules'
import { HelpLink } from './support/help-link'

/** Comes right after the first screen: it must be there when the connection isn't. */
const CheckinSheet = lazy(() => import('./checkin-sheet').then((file) => ({ default: file.CheckinSheet })))

type Props = {
  uid: string
  /** Today's newest check-in. */
  latest: CheckinRow | null
  onSaved: (row: CheckinRow) => void
}

/** One tap says how somebody is. */
export function CheckinCard({ uid, latest, onSaved }: Props) {
  const [again, setAgain] = useState(false)
  const [saving, setSaving] = useState<Mood | null>(null)
  /** A tap that couldn't be saved, or whose answer got lost: whatever follows for that mood goes under the same id. */
  const [tried, setTried] = useState<{ mood: Mood; id: string } | null>(null)
  const [failed, setFailed] = useState(false)
  const [justSaved, setJustSaved] = useState<CheckinRow | null>(null)
  const [editing, setEditing] = useState(false)

  const pick = async (mood: Mood) => {
    if (saving) return
    setSaving(mood)
    const id = tried?.mood === mood ? tried.id : uuidv4()
    const row = await saveCheckin(uid, { mood, energy: null, tags: [], note: '', source: 'today' }, id)
    setSaving(null)
    if (!row) {
      warn()
      setTried({ mood, id })
      setFailed(true)
      return
    }
    success()
    setTried(null)
    setJustSaved(row)
    setAgain(false)
    onSaved(row)
  }

  const isOwn = latest !== null && latest.id === justSaved?.id
  return (
    <Card>
      <CardHead title="How are you right now?" />
      {latest && !again ? (
        <View style={styles.said}>
          <Said
            checkin={latest}
            action={isOwn ? 'Add more' : 'Check in again'}
            onPress={() => (isOwn ? setEditing(true) : setAgain(true))}
          />
          {isOwn && (
            <View style={styles.more}>
              <HelpLink mood={latest.mood} />
              <LinkText label="Check in again" tone="quiet" onPress={() => setAgain(true)} />
            </View>
          )}
        </View>
      ) : (
        <View style={styles.grid}>
          <MoodGrid onPick={pick} saving={saving} delay={200} />
        </View>
      )}
      <Suspense fallback={null}>
        <CheckinSheet
          uid={uid}
          mood={failed && tried ? tried.mood : null}
          triedId={tried?.id}
          onClose={() => setFailed(false)}
          onSaved={(row) => {
            setFailed(false)
            setTried(null)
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

function Said({ checkin, action, onPress }: { checkin: CheckinRow; action: string; onPress: () => void }) {
  const look = useNotebook()
  const { mood, at } = checkin
  return (
    <View style={styles.line}>
      <AnimatedEmoji emoji={moodEmoji(mood) ?? '🙂'} size={26} play={false} />
      <Text numberOfLines={1} style={face(look, 'medium', 15, { flex: 1, lineHeight: 21 })}>
        {`Checked in at ${clockTime(at)} · ${isMood(mood) ? MOOD_LABEL[mood] : mood}`}
      </Text>
      <LinkText label={action} onPress={onPress} style={styles.action} />
    </View>
  )
}

const styles = StyleSheet.create({
  grid: { marginTop: 10, marginHorizontal: -8, marginBottom: -4 },
  said: { marginTop: 12, gap: 12 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  action: { alignSelf: 'center', flexShrink: 0 },
  more: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: 16,
    rowGap: 12,
  },
})
