import { StyleSheet, View } from 'react-native'
import { useChanges } from '@/core/data/use-changes'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { PrintedButton } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { ANSWER_MAX, type RamadanAnswer, saveAnswer } from '../faith-store'
import type { RamadanQuestion } from './questions'
import { questionById } from './ramadan-rules'

type Props = {
  uid: string
  date: string
  heading: string
  /** What the evening asks. Words that were begun stay with the question that they answer. */
  question: RamadanQuestion
  stored: RamadanAnswer | null
  onSkip: () => void
  onDone: () => void
}

export function AnswerForm({ uid, date, heading, question: asked, stored, onSkip, onDone }: Props) {
  const look = useNotebook()
  const action = useAction()
  const row = { body: stored?.body ?? '', questionId: stored?.questionId ?? 0 }
  const form = useChanges(`wendlow:faith:draft:answer:${uid}:${date}`, row)
  const { body, questionId } = form.value
  const question = questionById(questionId) ?? asked
  const isEmpty = body.trim() === ''
  const newer = form.ready ? form.elsewhere.body : undefined
  const write = (text: string) =>
    form.change({ body: text, questionId: text === row.body ? row.questionId : question.id })
  const save = () => {
    // As it will be stored: else it would look like somebody else's words when it comes back.
    write(body.trim())
    void action.run(
      'save',
      () => form.save(() => saveAnswer(uid, { writtenOn: date, questionId: question.id, body })),
      { failed: "Didn't save. Try again", leave: onDone },
    )
  }
  return (
    <>
      <Text style={kicker(look)}>{heading}</Text>
      <Text style={face(look, 'semibold', 17, { lineHeight: 24 })}>{question.text}</Text>
      <TextBox
        multiline
        aria-label={question.text}
        value={body}
        onChangeText={write}
        maxLength={ANSWER_MAX}
        style={styles.body}
      />
      {newer !== undefined && (
        <View style={styles.newer}>
          <Soft
            text={
              newer
                ? 'Since you began here, this was saved on another phone:'
                : 'Since you began here, the answer was deleted on another phone.'
            }
          />
          {newer !== '' && <Text style={face(look, 'regular', 14.5, { lineHeight: 21 })}>{newer}</Text>}
          <View style={styles.choice}>
            <LinkText label="Keep mine" onPress={() => form.settle({ body, questionId: question.id })} />
            <LinkText tone="quiet" label="Take the other" onPress={() => form.settle(row)} />
          </View>
        </View>
      )}
      <ErrorLine text={action.error} />
      <PrintedButton
        label="Save"
        loading={action.busy !== null}
        disabled={newer !== undefined || (isEmpty && !stored)}
        onPress={save}
      />
      {isEmpty && !stored && <LinkText tone="quiet" label="Skip tonight" onPress={onSkip} />}
      <Soft size={13} text="Only you can read this." />
    </>
  )
}

const styles = StyleSheet.create({
  body: { minHeight: 130 },
  newer: { gap: 6 },
  choice: { flexDirection: 'row', gap: 20 },
})
