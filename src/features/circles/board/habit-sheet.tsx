import { useNavigation } from 'expo-router'
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { useUserId } from '@/core/session/session'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { Chip, PrintedButton } from '@/ui/notebook-kit'
import { ChipRow, SectionLabel, SheetTitle, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { HABIT_SUGGESTIONS } from '../create-circle'
import { HABIT_SOURCES, type HabitSource, SOURCE_WORDS, sourceForHabitName } from '../habit-rules'
import type { CircleHabit } from '../page/circle-store'
import { useCircle } from '../page/use-circle'
import { type HabitWords, isSameHabit, saveHabit } from './board-store'

type Props = {
  circleId: string
  visible: boolean
  onClose: () => void
  /** What the form begins with, where the circle has no habit yet. */
  wanted?: { name: string; source: HabitSource | null }
}

/** For the circle's owner: what everybody does every day. */
export function HabitSheet({ circleId, visible, onClose, wanted }: Props) {
  const circle = useCircle(circleId).data?.circle
  const habit = circle?.habit ?? null
  return (
    <Sheet bare visible={visible} onClose={onClose}>
      <HabitForm
        circleId={circleId}
        habit={habit}
        // An older server tells neither. Asked for once the sheet is open, this would push its chips from under a finger.
        hasSources={circle?.visibility !== undefined}
        wanted={wanted}
        onClose={onClose}
      />
    </Sheet>
  )
}

type FormProps = Omit<Props, 'visible'> & { habit: CircleHabit | null; hasSources: boolean }

function HabitForm({ circleId, habit: shown, hasSources, wanted, onClose }: FormProps) {
  const uid = useUserId()
  /** The one that is changed here, whatever the page loads meanwhile. */
  const [habit] = useState(shown)
  const key = `wendlow:circle:draft:habit:${uid}:${circleId}`
  const first: HabitWords = {
    name: habit?.name ?? wanted?.name ?? '',
    detail: habit?.detail ?? '',
    source: habit ? habit.source : (wanted?.source ?? null),
  }
  const draft = useDraft(key, first, 'circle_habits', true)
  const words = draft.value
  const action = useAction({ form: key, close: onClose })
  const screen = useNavigation()
  /** Closed by hand, it begins anew, unless its words couldn't be saved. Below another page it is still open. */
  const leave = useEffectEvent(() => screen.isFocused() && void draft.forget())
  useEffect(() => () => void leave(), [])

  const change = (part: Partial<HabitWords>) => {
    draft.change(part)
    action.say(null)
  }
  const save = () =>
    action.run('save', () => draft.save((sent, id) => saveHabit(uid, circleId, id, habit, sent)), { close: onClose })
  return (
    <SheetBody
      error={action.error}
      foot={
        <PrintedButton
          label={habit ? 'Change it' : 'Start keeping it'}
          loading={action.busy !== null}
          disabled={!words.name.trim()}
          onPress={save}
        />
      }
    >
      <SheetTitle text={habit ? 'Change what you keep' : 'What will you keep together?'} />
      <Soft
        text="One habit, done daily, by everybody. Keep it small enough that a bad day cannot stop it."
        style={styles.line}
      />
      <ChipRow>
        {HABIT_SUGGESTIONS.map((name) => (
          <Chip
            key={name}
            label={name}
            selected={name === words.name.trim()}
            onPress={() => change({ name, source: sourceForHabitName(name) })}
          />
        ))}
      </ChipRow>
      <TextBox
        aria-label="The habit"
        placeholder="Read 10 pages"
        maxLength={60}
        value={words.name}
        onChangeText={(name) => change({ name })}
        style={styles.box}
      />
      <TextBox
        placeholder="What counts as done, optional"
        maxLength={140}
        multiline
        value={words.detail}
        onChangeText={(detail) => change({ detail })}
        style={styles.box}
      />
      {hasSources && <SourceChoice source={words.source} onChoose={(source) => change({ source })} />}
      {habit && !isSameHabit(habit, words) && (
        <Soft text="Changing this starts a new streak. The old habit is kept, not deleted." style={styles.note} />
      )}
    </SheetBody>
  )
}

const sourceLabel = (source: HabitSource) => SOURCE_WORDS[source].replace(/^./, (first) => first.toUpperCase())

function SourceChoice({
  source,
  onChoose,
}: {
  source: HabitSource | null
  onChoose: (to: HabitSource | null) => void
}) {
  return (
    <View style={styles.sources}>
      <SectionLabel text="Tick it when I log" />
      <ChipRow>
        {[...HABIT_SOURCES, null].map((one) => (
          <Chip
            key={one ?? 'hand'}
            label={one ? sourceLabel(one) : 'Only by hand'}
            selected={one === source}
            onPress={() => onChoose(one)}
          />
        ))}
      </ChipRow>
      <Soft
        size={13.5}
        text={
          source
            ? `When someone here logs ${SOURCE_WORDS[source]}, they're asked once whether to tick it for them; if they say yes, it's ticked with Undo.`
            : 'Everyone ticks it by hand.'
        }
        style={styles.note}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  line: { marginTop: 8, marginBottom: 16 },
  box: { marginTop: 14 },
  sources: { marginTop: 10 },
  note: { marginTop: 10 },
})
