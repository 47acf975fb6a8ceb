import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { naming } from '@/core/cut-text'
import { withValue } from '@/core/data/answer'
import { useDraft } from '@/core/data/use-draft'
import { dayOfWords } from '@/core/day/use-opened-day'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { MOOD_EMOJI, MOOD_LABEL } from '@/features/moods/mood-rules'
import { tap, warn } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Gliding } from '@/ui/motion-kit'
import { Card, CardHead, Chip, PrintedButton, QuietButton, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Dialog, ErrorLine, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { itemDraftKey } from '../draft-keys'
import { friendlyDay, type NoteMood } from '../item-rules'
import { addNote, deleteNote, type LibraryNote, NOTE_MAX } from '../lines/notes-store'
import { MoodRow } from '../mood-row'
import { libraryWords } from '../save-words'
import { DateSheet } from './date-sheet'
import type { ItemPage } from './use-item'

type Chosen = { mood: NoteMood | null; picked: string | null }

/** The day on which the words were begun is kept with them; null while there are none. What was chosen joins them at "Add". */
const EMPTY: { body: string; day: string | null } & Chosen = { body: '', day: null, mood: null, picked: null }

/** Dated lines on a thing, as it goes on. */
export function ThoughtsCard({ page, itemId }: { page: ItemPage; itemId: string }) {
  const { thoughts } = page
  if (thoughts.data?.state === 'missing') return null
  return (
    <Card style={styles.card}>
      <CardHead title="Along the way" />
      <Soft text="A dated line on how it feels at this point. Only you can read these." />
      <NewThought page={page} itemId={itemId} />
      {thoughts.data === null && thoughts.failed && (
        <LoadError compact title="Couldn't load your thoughts" onRetry={thoughts.reload} />
      )}
      {thoughts.data && <Thoughts list={thoughts.data.value} />}
    </Card>
  )
}

const byDay = (a: LibraryNote, b: LibraryNote) =>
  b.local_date.localeCompare(a.local_date) || b.created_at.localeCompare(a.created_at)

function NewThought({ page, itemId }: { page: ItemPage; itemId: string }) {
  const today = useToday()
  const key = itemDraftKey(page.uid, itemId, 'entry')
  const action = useAction({ form: key })
  const [chosen, setChosen] = useState<Partial<Chosen>>({})
  const draft = useDraft(key, EMPTY, 'library_notes', () => {
    action.say(null)
    setChosen({})
  })
  const { mood, picked } = { ...draft.value, ...chosen }
  const [picking, setPicking] = useState(false)
  const hasWords = draft.value.body.trim() !== ''
  const begunOn = dayOfWords(draft.value.day, today)
  const day = picked ?? begunOn

  const write = (body: string) => {
    if (!body) setChosen({ mood, picked })
    draft.change(body ? { body, day: begunOn } : EMPTY)
  }
  const add = async () => {
    if (!hasWords) {
      warn()
      action.say('Write a line first. One word is enough.')
      return
    }
    await action.run(
      'add',
      async () => {
        draft.change({ mood, picked })
        const added = await draft.save(({ body, mood }, id) =>
          addNote(page.uid, { id, item_id: itemId, local_date: day, mood, body }),
        )
        if (added.state !== 'ready') return added
        page.thoughts.change((now) =>
          withValue(now, (list) => [added.value, ...list.filter(({ id }) => id !== added.value.id)].sort(byDay)),
        )
        return added
      },
      {
        failed: libraryWords('Could not save that thought. It is still here. Try again.'),
        after: () => setChosen({}),
      },
    )
  }

  return (
    <View style={styles.form}>
      <MoodRow chosen={mood} onChoose={(mood) => setChosen((now) => ({ ...now, mood }))} />
      {mood && <Soft text={MOOD_LABEL[mood]} size={13} />}
      <Gliding style={styles.form}>
        <TextBox
          multiline
          placeholder="What is it doing to you right now?"
          value={draft.value.body}
          onChangeText={write}
          maxLength={NOTE_MAX}
          editable={!draft.saving}
        />
        {draft.restored && hasWords && <Soft text="Your unsaved words from last time are back." size={13} />}
        <View style={styles.row}>
          <Chip
            icon="calendar-outline"
            label={friendlyDay(day, today)}
            spoken={`Which day: ${friendlyDay(day, today)}`}
            onPress={() => setPicking(true)}
          />
          {hasWords ? (
            <PrintedButton small label="Add" loading={action.busy !== null} onPress={add} />
          ) : (
            <QuietButton label="Add" onPress={add} />
          )}
        </View>
        <ErrorLine text={action.error} />
      </Gliding>
      <DateSheet
        visible={picking}
        title="Which day"
        value={day}
        onClose={() => setPicking(false)}
        onPick={(next) => {
          setPicking(false)
          setChosen((now) => ({ ...now, picked: next }))
        }}
      />
    </View>
  )
}

function Thoughts({ list }: { list: LibraryNote[] }) {
  const today = useToday()
  const action = useAction()
  const [asked, setAsked] = useState<LibraryNote | null>(null)
  const close = () => {
    action.say(null)
    setAsked(null)
  }
  return (
    <>
      {list.map((thought) => (
        <Thought key={thought.id} thought={thought} today={today} onDelete={() => setAsked(thought)} />
      ))}
      <Dialog
        visible={asked !== null}
        title="Delete this thought?"
        text={asked ? `The line from ${friendlyDay(asked.local_date, today)} is deleted for good.` : undefined}
        cancel="Keep it"
        action="Delete"
        danger
        busy={action.busy !== null}
        error={action.error}
        onClose={close}
        onAction={() =>
          asked &&
          void action.run('delete', () => deleteNote(asked.id), {
            failed: 'Could not delete that. Check your connection and try again.',
            close,
          })
        }
      />
    </>
  )
}

function Thought({ thought, today, onDelete }: { thought: LibraryNote; today: string; onDelete: () => void }) {
  const look = useNotebook()
  const { mood } = thought
  const emoji = mood && MOOD_EMOJI[mood]
  return (
    <Gliding>
      <Rule />
      <View style={styles.thought}>
        <View aria-hidden style={styles.mark}>
          {emoji ? (
            <Text style={styles.emoji}>{emoji}</Text>
          ) : (
            <Icon name="chatbubble-outline" size={17} color={look.inkFaint} />
          )}
        </View>
        <View style={styles.words}>
          <Soft
            text={[friendlyDay(thought.local_date, today), mood && (MOOD_LABEL[mood] ?? mood)]
              .filter(Boolean)
              .join(' · ')}
            size={13}
          />
          <Text selectable style={face(look, 'regular', 15, { lineHeight: 21 })}>
            {thought.body}
          </Text>
        </View>
        <Pressable
          role="button"
          aria-label={naming('Delete this thought', thought.body)}
          hitSlop={12}
          onPress={() => {
            tap()
            onDelete()
          }}
          style={({ pressed }) => pressed && styles.pressed}
        >
          <Icon name="trash-outline" size={18} color={look.inkFaint} />
        </Pressable>
      </View>
    </Gliding>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  form: { gap: 10 },
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  thought: { flexDirection: 'row', alignItems: 'flex-start', gap: 10 },
  mark: { width: 24, minHeight: 22, alignItems: 'center', justifyContent: 'center' },
  emoji: { fontSize: 18, lineHeight: 23 },
  words: { flex: 1, gap: 2 },
  pressed: { opacity: 0.6 },
})
