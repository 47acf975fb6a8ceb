import { useCallback, useRef, useState } from 'react'
import { StyleSheet, type TextStyle, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text, TextInput } from '@/core/look/text'
import { useVisit } from '@/core/use-visit'
import { moodFamily } from '@/features/moods/mood-rules'
import { pickPrompt } from '@/features/moods/prompt-rules'
import { Folding } from '@/ui/motion/folding'
import { Card } from '@/ui/notebook/card'
import { LinkText } from '@/ui/screen/words'
import type { PageEditor } from './page-editor'
import type { PageState } from './page-state'

type Props = {
  page: PageEditor
  state: PageState
  locked: boolean
  isToday: boolean
  /** A question that another screen brought along. */
  question: string
}

/** The paper: a question while it is empty, and the words. */
export function WritingCard({ page, state, locked, isToday, question }: Props) {
  const { loaded, blank, mood, textRun } = state
  const [stale, setStale] = useState(0)
  const asks = loaded && !locked
  const [asked, setAsked] = useState(false)
  // What another screen has asked stays above words that are there already.
  const isOver = !blank && !question
  if (asks && !isOver && !asked) setAsked(true)
  return (
    <Card>
      {asks && asked && (
        <Folding folded={isOver}>
          <Prompt date={page.date} isToday={isToday} question={question} mood={mood} />
        </Folding>
      )}
      <PageField
        key={`${textRun} ${stale} ${loaded}`}
        page={page}
        editable={asks}
        placeholder={placeholderOf(loaded, isToday)}
        autoFocus={asks && blank}
        onStale={() => setStale(stale + 1)}
      />
    </Card>
  )
}

function placeholderOf(loaded: boolean, isToday: boolean): string {
  if (!loaded) return '…'
  return isToday ? 'What happened today?' : 'What happened on this day?'
}

type PromptProps = { date: string; isToday: boolean; question: string; mood: string | null }

function Prompt({ date, isToday, question, mood }: PromptProps) {
  const look = useNotebook()
  const [turn, setTurn] = useState(0)
  // A day that is over is looked back on as in its evening.
  const [opened] = useState(() => (isToday ? new Date() : new Date(`${date}T20:00:00`)))
  const prompt = turn === 0 && question ? question : pickPrompt(moodFamily(mood), opened, turn)
  return (
    <View style={styles.prompt}>
      <Text style={face(look, 'semibold', 17, { lineHeight: 24 })}>{prompt}</Text>
      <LinkText label="Another question" tone="quiet" onPress={() => setTurn(turn + 1)} />
    </View>
  )
}

type FieldProps = {
  page: PageEditor
  editable: boolean
  placeholder: string
  autoFocus: boolean
  /** The page was written on another screen meanwhile. */
  onStale: () => void
}

/** Keeps its text by itself: a page of any length is neither drawn nor copied at each key. */
function PageField({ page, onStale, ...field }: FieldProps) {
  const look = useNotebook()
  const [begun] = useState(page.text)
  const inField = useRef(begun)
  useVisit(
    useCallback(() => {
      page.revisit()
      if (inField.current !== page.text()) onStale()
    }, [page, onStale]),
  )
  return (
    <TextInput
      {...field}
      aria-label="Your page"
      multiline
      scrollEnabled={false}
      defaultValue={begun}
      onChangeText={(text) => {
        inField.current = text
        page.type(text)
      }}
      placeholderTextColor={look.inkFaint}
      selectionColor={look.amber}
      style={[face(look, 'regular', 17), styles.field]}
    />
  )
}

/** A browser's field grows with its text only when it is told to. */
const grows = { fieldSizing: 'content' } as TextStyle

const styles = StyleSheet.create({
  prompt: { gap: 8, paddingBottom: 14 },
  field: { ...grows, minHeight: 220, padding: 0, lineHeight: 27, textAlignVertical: 'top' },
})
