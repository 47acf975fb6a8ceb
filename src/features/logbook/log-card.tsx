import { StyleSheet, View } from 'react-native'
import { cutText } from '@/core/cut-text'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { CategoryChips } from '@/features/money/category-chips'
import { MOOD_EMOJI, MOOD_LABEL, MOODS } from '@/features/moods/mood-rules'
import { Icon } from '@/ui/icon'
import { Gliding } from '@/ui/motion-kit'
import { Card, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Chip, ChipRow, ErrorLine, go, LinkText, Soft } from '@/ui/screen-kit'
import { dayName, isBlocked, isFinished, kickerOf, type LogCard, type LogDraft, lineOf } from './conversation'
import type { MoneySetup } from './money-setup'
import { NOTE_LENGTH } from './read-clause'
import type { Conversation } from './use-conversation'

type Props = {
  card: LogCard
  talk: Conversation
  setup: MoneySetup | undefined
  checkins: 'on' | 'off' | 'error' | undefined
  now: Date
  /** Asks again whether Money and check-ins can take something. */
  onRetry: () => void
}

const SAVED = {
  money: 'Saved in Money.',
  workout: 'Saved with your workouts.',
  checkin: 'Saved as a check in.',
  unknown: 'Saved.',
}
const MINUTE_CHOICES = [15, 30, 45, 60, 90]
const openMoney = () => go('/money')

/** What the bot read from a line, to be saved, corrected or left. */
export function LogCardView(props: Props) {
  const { card, talk, setup, checkins, now } = props
  const look = useNotebook()
  const { id, draft, state } = card
  const isDone = isFinished(card)
  const isBusy = state === 'saving' || state === 'undoing'
  const isDim = state === 'undone' || state === 'ignored'
  return (
    <Gliding style={isDim ? styles.dim : undefined}>
      <Card style={styles.card}>
        <Text style={kicker(look)}>{kickerOf(draft)}</Text>
        <Text style={[face(look, 'medium', 15.5), { color: look.ink }]}>{lineOf(draft, setup, now)}</Text>
        {draft.kind === 'checkin' && draft.note !== '' && <Soft text={`Note, only for you: ${draft.note}`} />}
        {state === 'saved' && (
          <View style={styles.saved}>
            <Icon name="checkmark-circle" size={18} color={look.green} />
            <Soft text={SAVED[draft.kind]} style={styles.words} />
            <QuietButton label="Undo" onPress={() => talk.undo(id)} />
          </View>
        )}
        {state === 'undone' && <Soft text="Taken back. Nothing is saved." />}
        {state === 'ignored' && <Soft text="Not saved." />}
        {card.ruled && <Soft text="Your rule ticked a habit for today. Undo it on the habit if that is wrong." />}
        {!isDone && <Questions {...props} />}
        <ErrorLine text={card.error} />
        {!isDone && draft.kind !== 'unknown' && (
          <View style={styles.foot}>
            <PrintedButton
              small
              label="Save"
              loading={isBusy}
              disabled={isBlocked(draft, setup, checkins)}
              onPress={() => talk.save(id)}
            />
            {draft.kind === 'money' && setup?.state === 'ready' && card.picking !== 'category' && (
              <LinkText
                tone="quiet"
                label="Change category"
                onPress={() => talk.startPicking(id)}
                style={styles.beside}
              />
            )}
            <LinkText tone="quiet" label="Ignore" onPress={() => talk.ignore(id)} style={styles.beside} />
          </View>
        )}
      </Card>
    </Gliding>
  )
}

/** What a card still has to know, or why it can't be saved. */
function Questions({ card, talk, setup, checkins, now, onRetry }: Props) {
  const { id, draft, picking } = card
  const change = (next: LogDraft) => talk.redraft(id, next)
  return (
    <>
      {draft.kind === 'money' && <MoneyHint setup={setup} isIn={draft.direction === 'received'} onRetry={onRetry} />}
      {(draft.kind === 'money' || draft.kind === 'workout') && draft.dayAsk && (
        <>
          <Soft
            text={
              draft.dayAsk === 'parson'
                ? '“parson” can mean 2 days ago or in 2 days.'
                : '“kal” can mean yesterday or tomorrow.'
            }
          />
          <ChipRow>
            <Chip
              label={`${dayName(draft.date, now).replace(/^./, (letter) => letter.toUpperCase())}?`}
              onPress={() => change({ ...draft, dayAsk: undefined })}
            />
          </ChipRow>
        </>
      )}
      {draft.kind === 'checkin' && checkins === 'off' && (
        <Soft text="Check ins aren't on yet, so this can't be saved." />
      )}
      {draft.kind === 'checkin' && checkins === 'error' && (
        <Unreached text="Couldn't reach check ins. Try again in a moment." onRetry={onRetry} />
      )}
      {draft.kind === 'workout' && draft.minutes === null && (
        <>
          <Soft text="How long?" />
          <ChipRow>
            {MINUTE_CHOICES.map((minutes) => (
              <Chip key={minutes} label={`${minutes} min`} onPress={() => change({ ...draft, minutes })} />
            ))}
          </ChipRow>
        </>
      )}
      {draft.kind === 'unknown' && picking === null && (
        <ChipRow>
          <Chip label="Money" onPress={() => talk.choose(id, 'money')} />
          <Chip label="Workout" onPress={() => talk.choose(id, 'workout')} />
          {checkins === 'on' && <Chip label="Check in" onPress={() => talk.choose(id, 'checkin')} />}
          <Chip label="Ignore" onPress={() => talk.ignore(id)} />
        </ChipRow>
      )}
      {draft.kind === 'unknown' && picking === 'mood' && (
        <ChipRow>
          {MOODS.map((mood) => (
            <Chip
              key={mood}
              label={`${MOOD_EMOJI[mood]} ${MOOD_LABEL[mood]}`}
              onPress={() => change({ kind: 'checkin', mood, note: cutText(draft.text, NOTE_LENGTH) })}
            />
          ))}
        </ChipRow>
      )}
      {draft.kind === 'money' && picking === 'category' && setup?.state === 'ready' && (
        <CategoryChips
          categories={setup.categories.filter(({ archived }) => !archived)}
          value={draft.category}
          onPick={(key) => talk.pickCategory(id, key)}
        />
      )}
    </>
  )
}

function Unreached({ text, onRetry }: { text: string; onRetry: () => void }) {
  return (
    <>
      <ErrorLine text={text} />
      <View style={styles.foot}>
        <QuietButton label="Try again" onPress={onRetry} />
      </View>
    </>
  )
}

function MoneyHint({ setup, isIn, onRetry }: { setup: MoneySetup | undefined; isIn: boolean; onRetry: () => void }) {
  if (setup?.state === 'off') return <Soft text="Money isn't on yet, so this can't be saved." />
  if (setup?.state === 'error')
    return <Unreached text="Couldn't reach Money. Try again in a moment." onRetry={onRetry} />
  const isForbidden = setup?.state === 'ready' && isIn && !setup.moneyIn
  if (setup?.state !== 'no_currency' && !isForbidden) return null
  return (
    <>
      <Soft
        text={
          isForbidden
            ? 'Money in is off in Money. Turn it on to log this.'
            : 'Set up Money once, so I know your currency.'
        }
      />
      <View style={styles.foot}>
        <QuietButton label="Open Money" onPress={openMoney} />
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  beside: { alignSelf: 'center' },
  card: { gap: 10, marginBottom: 0 },
  dim: { opacity: 0.6 },
  saved: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  words: { flex: 1 },
  foot: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 18, rowGap: 8 },
})
