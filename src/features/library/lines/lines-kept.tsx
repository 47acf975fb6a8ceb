import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { excerpt } from '@/core/cut-text'
import { withValue } from '@/core/data/answer'
import { useDraft } from '@/core/data/use-draft'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { MOOD_LABEL, moodEmoji } from '@/features/moods/mood-rules'
import { Icon } from '@/ui/icon'
import { rise } from '@/ui/motion-kit'
import { Card, CardHead, QuietButton, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Dialog, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { itemDraftKey } from '../draft-keys'
import { friendlyDay } from '../item-rules'
import { type LineForm, LineSheet, NO_LINE } from './line-sheet'
import { deleteQuote, type LibraryQuote, loadItemQuotes } from './quotes-store'

type Props = {
  uid: string
  itemId: string /** Its place among the cards that rise one after another. */
  step?: number
}

/** The lines that a person kept from a thing, word for word, on the thing's own page. */
export function LinesKept({ uid, itemId, step = 4 }: Props) {
  const load = useLoad(
    `library-lines:${uid}:${itemId}`,
    () => loadItemQuotes(itemId),
    ['library_quotes'],
    `library-lines:${itemId}`,
  )
  const [isAdding, setAdding] = useState(false)
  const key = itemDraftKey(uid, itemId, 'quote')
  const keeping = useAction({ form: key, shown: isAdding })
  const draft = useDraft<LineForm>(key, NO_LINE, 'library_quotes', isAdding)
  const [deleting, setDeleting] = useState<LibraryQuote | null>(null)
  const lines = load.data?.state === 'ready' ? load.data.value : null

  const change = (update: (lines: LibraryQuote[]) => LibraryQuote[]) =>
    load.change((shown) => withValue(shown, (value) => update(value)))

  if (!lines && !load.failed) return null
  return (
    <Animated.View entering={rise(step)}>
      <Card style={styles.card}>
        <CardHead title="Lines you kept" />
        {lines ? (
          <>
            <Soft text="A line worth keeping, word for word, with the page or place. Only you can read these." />
            {!isAdding && keeping.busy === null && draft.value.body.trim() !== '' && (
              <Soft
                text={
                  draft.restored
                    ? 'Your unsaved line from last time is kept. Tap Add a line to finish it.'
                    : 'Your line is kept on this phone until you save it.'
                }
              />
            )}
            <QuietButton icon="add" label="Add a line" onPress={() => setAdding(true)} style={styles.add} />
            {lines.map((line, place) => (
              <View key={line.id}>
                {place > 0 && <Rule />}
                <Line line={line} onDelete={() => setDeleting(line)} />
              </View>
            ))}
          </>
        ) : (
          <LoadError compact title="Couldn't load your lines" onRetry={load.reload} />
        )}
      </Card>
      <LineSheet
        visible={isAdding}
        uid={uid}
        itemId={itemId}
        draft={draft}
        action={keeping}
        onClose={() => setAdding(false)}
        onKept={(line) => change((all) => [line, ...all.filter(({ id }) => id !== line.id)])}
      />
      <DeleteLine
        line={deleting}
        onClose={() => setDeleting(null)}
        onDeleted={({ id }) => {
          change((all) => all.filter((other) => other.id !== id))
          setDeleting((now) => (now?.id === id ? null : now))
        }}
      />
    </Animated.View>
  )
}

function Line({ line, onDelete }: { line: LibraryQuote; onDelete: () => void }) {
  const look = useNotebook()
  const today = useToday()
  const { body, location, mood, local_date } = line
  const detail = [location, friendlyDay(local_date, today), mood && MOOD_LABEL[mood]].filter(Boolean).join(' · ')
  return (
    <View style={styles.line}>
      <View style={styles.words}>
        <Text selectable style={face(look, 'regular', 15.5, { lineHeight: 23 })}>{`“${body}”`}</Text>
        <Soft size={13} text={[moodEmoji(mood), detail].filter(Boolean).join(' ')} />
      </View>
      <Pressable
        role="button"
        aria-label="Delete this line"
        hitSlop={13}
        onPress={onDelete}
        style={({ pressed }) => [styles.bin, pressed && styles.pressed]}
      >
        <Icon name="trash-outline" size={17} color={look.inkFaint} />
      </Pressable>
    </View>
  )
}

type DeleteProps = { line: LibraryQuote | null; onClose: () => void; onDeleted: (line: LibraryQuote) => void }

function DeleteLine({ line, onClose, onDeleted }: DeleteProps) {
  const action = useAction()
  const close = () => {
    action.say(null)
    onClose()
  }
  const remove = () =>
    line &&
    action.run('delete', () => deleteQuote(line.id), {
      failed: 'Could not delete that. Check your connection and try again.',
      after: () => onDeleted(line),
    })
  return (
    <Dialog
      danger
      visible={line !== null}
      title="Delete this line for good?"
      text={line ? `“${excerpt(line.body)}”` : undefined}
      cancel="Keep it"
      action="Delete"
      busy={action.busy !== null}
      error={action.error}
      onAction={remove}
      onClose={close}
    />
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  add: { alignSelf: 'flex-start', marginVertical: 2 },
  line: { flexDirection: 'row', alignItems: 'flex-start', gap: 12, paddingVertical: 2 },
  words: { flex: 1, gap: 4 },
  bin: { paddingTop: 3 },
  pressed: { opacity: 0.6 },
})
