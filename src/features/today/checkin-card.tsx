import { lazy, Suspense, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { clockTime } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { face, useNotebook } from '@/core/notebook'
import { Text } from '@/core/text'
import { makeTries } from '@/features/health/tries'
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
              <LinkText label="Check in again" tone="quiet" onPress={() => setAgain(true)} style={styles.again} />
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

function Said({ checkin, action, onPress }: { checkin: CheckinRow; action: string; onPress: () => void }) {
  const look = useNotebook()
  const { mood, at } = checkin
  return (
    <View style={styles.line}>
      <AnimatedEmoji emoji={moodEmoji(mood) ?? '🙂'} size={26} play={false} />
      <Text style={face(look, 'medium', 15, { flex: 1, lineHeight: 21 })}>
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
  more: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 16, rowGap: 12 },
  again: { marginLeft: 'auto' },
})
