import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { failureWords } from '@/core/data/failure-words'
import { loadAllInView } from '@/core/data/pages'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { showDialog } from '@/platform/dialog'
import { success, tap, warn } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { rise, toast } from '@/ui/motion-kit'
import { QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { SectionLabel, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { letterDate } from '../letter-rules'
import { Stamp, usePaper } from '../paper-page'
import { untilLabel } from './future-days'
import { cancelLetterToSelf, type FutureLetter } from './future-store'

const CANCELLED = {
  cancelled: 'Cancelled. It was deleted unopened.',
  arrived: 'It has just arrived, so it can no longer be cancelled.',
  gone: 'That letter was already cancelled.',
}
const NOT_CANCELLED = 'Could not cancel it. Check your connection and try again.'

type Props = {
  letters: FutureLetter[]
  /** They couldn't be loaded just now: these are what is known of before. */
  failed: boolean
  /** It isn't there any more. */
  onGone: (id: string) => void
  onWrite: () => void
}

/** The person's sealed letters to themselves. */
export function FutureLetters({ letters, failed, onGone, onWrite }: Props) {
  const action = useAction({ form: 'letters to oneself' })
  const cancel = async (letter: FutureLetter) => {
    let said = ''
    await action.run(
      letter.id,
      async () => {
        const answer = await cancelLetterToSelf(letter)
        said = answer.state === 'ready' ? CANCELLED[answer.value] : failureWords(answer, NOT_CANCELLED)
        if (answer.state === 'ready') (answer.value === 'cancelled' ? success : warn)()
        return answer
      },
      { failed: NOT_CANCELLED, feel: 'none', after: () => said !== CANCELLED.arrived && onGone(letter.id) },
    )
    if (said) toast.show({ text: said })
  }
  const ask = (letter: FutureLetter) =>
    showDialog({
      title: 'Cancel this letter?',
      message: 'It is deleted without being opened, so what you wrote is gone for good.',
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        { text: 'Cancel the letter', style: 'destructive', onPress: () => void cancel(letter) },
      ],
    })
  return (
    <View style={styles.column}>
      <SectionLabel text="To future you" />
      {failed && <LoadError compact title="Couldn't load your letters to future you" onRetry={loadAllInView} />}
      {letters.map((letter, place) => (
        <SealedCard
          key={letter.id}
          letter={letter}
          place={place}
          busy={action.busy !== null}
          onCancel={() => {
            tap()
            ask(letter)
          }}
        />
      ))}
      <QuietButton label="Write to future you" onPress={onWrite} />
    </View>
  )
}

type CardProps = { letter: FutureLetter; place: number; busy: boolean; onCancel: () => void }

function SealedCard({ letter, place, busy, onCancel }: CardProps) {
  const look = useNotebook()
  const paper = usePaper(letter.stationery)
  const now = new Date(useNow())
  const small = face(look, 'regular', 13, { color: paper.ink, lineHeight: 18, opacity: 0.75 })
  const lock = look.isNight
    ? { backgroundColor: look.sheet, borderColor: look.amber }
    : { backgroundColor: look.amber, borderColor: look.amber }
  return (
    <Animated.View
      entering={rise(place)}
      style={[styles.card, { backgroundColor: paper.bg, borderColor: look.isNight ? look.lineStrong : paper.rule }]}
    >
      <Stamp stamp={letter.stamp} paper={paper}>
        <View style={[styles.lock, lock]}>
          <Icon name="lock-closed" size={11} color={look.isNight ? look.amberText : look.amberInk} />
        </View>
      </Stamp>
      <View style={styles.words}>
        <View style={styles.first}>
          <Text numberOfLines={1} style={[small, styles.grows]}>
            written {letterDate(letter.sentAt)}
          </Text>
          <Pressable
            role="button"
            aria-label={`Cancel the letter that opens on ${letterDate(letter.deliverAt)}`}
            disabled={busy}
            hitSlop={{ top: 14, bottom: 14, left: 8, right: 10 }}
            onPress={onCancel}
            style={{ opacity: busy ? 0.3 : 0.6 }}
          >
            <Text style={face(look, 'semibold', 13, { color: paper.ink, lineHeight: 18 })}>Cancel</Text>
          </Pressable>
        </View>
        <Text numberOfLines={2} style={face(look, 'bold', 15.5, { color: paper.ink, lineHeight: 21 })}>
          Opens on {letterDate(letter.deliverAt)}
        </Text>
        <Text numberOfLines={2} style={small}>
          Sealed until then, {untilLabel(letter.deliverAt, now)}
        </Text>
      </View>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  column: { width: '100%', gap: 12 },
  card: { flexDirection: 'row', alignItems: 'center', gap: 14, padding: 14, borderWidth: 1, borderRadius: 16 },
  words: { flex: 1, gap: 2 },
  first: { flexDirection: 'row', justifyContent: 'space-between', gap: 10 },
  grows: { flex: 1 },
  lock: {
    width: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderRadius: 11,
  },
})
