import { StyleSheet } from 'react-native'
import { useChanges } from '@/core/data/use-changes'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { PrintedButton } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, OtherVersion, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { ANSWER_MAX, answerDraftKey, type RamadanAnswer, saveAnswer } from '../faith-store'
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
  const key = answerDraftKey(uid, date)
  const action = useAction({ form: key })
  const row = { body: stored?.body ?? '', questionId: stored?.questionId ?? 0 }
  const form = useChanges(key, row)
  const { body, questionId } = form.value
  const question = questionById(questionId) ?? asked
  const isEmpty = body.trim() === ''
  const write = (text: string) =>
    form.change({ body: text, questionId: text === row.body ? row.questionId : question.id })
  const save = () =>
    action.run(
      'save',
      () => form.save((_changes, seen) => saveAnswer(uid, { writtenOn: date, questionId: question.id, body }, seen)),
      { failed: "Didn't save. Try again", leave: onDone },
    )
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
      <OtherVersion form={form} action={action} says={{ body: true }} />
      <ErrorLine text={action.error} />
      <PrintedButton wide label="Save" loading={action.busy !== null} disabled={isEmpty && !stored} onPress={save} />
      {isEmpty && !stored && <LinkText tone="quiet" label="Skip tonight" onPress={onSkip} />}
      <Soft size={13} text="Only you can read this." />
    </>
  )
}

const styles = StyleSheet.create({
  body: { minHeight: 130 },
})
