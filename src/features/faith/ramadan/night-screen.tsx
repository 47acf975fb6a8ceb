import { Redirect, useLocalSearchParams } from 'expo-router'
import { StyleSheet } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { dateWords } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { parseDay } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { FAITH_ENABLED } from '@/core/switches'
import { Card, PageHeader, PrintedButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ErrorLine, goBack, LinkText, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { ANSWER_MAX, type RamadanAnswer, saveAnswer } from '../faith-store'
import { islamicDate, islamicLabel } from '../islamic-dates'
import { useFaith } from '../use-faith'
import { noteAsked } from './asked'
import { DayControls } from './day-controls'
import { LastRamadanNote } from './last-ramadan-note'
import { type Asking, fastDayOn, nightOn, questionById, questionOn, ramadanOf, stripTitle } from './ramadan-rules'
import { useRamadanDay } from './use-ramadan-day'

/** One evening of somebody's Ramadan, with its question. */
export default function NightScreen() {
  const uid = useUserId()
  const today = useToday()
  const params = useLocalSearchParams<{ date?: string }>()
  const wanted = parseDay(params.date)
  const date = wanted && wanted < today ? wanted : today
  const load = useFaith(uid)
  const notes = useRamadanDay(FAITH_ENABLED ? uid : '', date)
  const faith = load.data?.state === 'ready' ? load.data.value : null
  const year = faith?.settings.ramadanOn ? ramadanOf(faith.years, date) : null
  if (!FAITH_ENABLED) return <Redirect href="/" />
  if (faith && !year) return <Redirect href={`/day?date=${date}`} />
  const leave = () => goBack(`/day?date=${date}`)
  const islamic = year && islamicDate(date, { moonShift: faith?.settings.moonShift, ramadan: year })
  const known = notes.data?.state === 'ready' ? notes.data.value : null
  const asking = year && questionOn(year, date, false)
  return (
    <Page
      header={
        <PageHeader
          eyebrow={[dateWords(date, 'shortDay'), islamic && islamicLabel(islamic)].filter(Boolean).join(', ')}
          title={(year && stripTitle(year, date)) ?? 'Ramadan'}
          onBack={leave}
        />
      }
      load={notes}
      failed="Couldn't load this"
    >
      {faith && year && known && (
        <>
          {(fastDayOn(year, date) !== null || nightOn(year, date) !== null) && (
            <Card>
              <DayControls key={date} uid={uid} year={year} day={known.day} settings={faith.settings} />
            </Card>
          )}
          {asking && (
            <Card style={styles.card}>
              <AnswerForm
                key={date}
                uid={uid}
                date={date}
                hijriYear={year.hijriYear}
                asking={asking}
                stored={known.answer}
                onDone={leave}
              />
              <LastRamadanNote uid={uid} years={faith.years} hijriYear={year.hijriYear} night={asking.night} />
            </Card>
          )}
        </>
      )}
    </Page>
  )
}

type FormProps = {
  uid: string
  date: string
  hijriYear: number
  asking: Asking
  stored: RamadanAnswer | null
  onDone: () => void
}

function AnswerForm({ uid, date, hijriYear, asking, stored, onDone }: FormProps) {
  const look = useNotebook()
  const action = useAction()
  const draft = useDraft(`wendlow:faith:draft:answer:${uid}:${date}`, {
    body: stored?.body ?? '',
    questionId: stored?.questionId ?? asking.question.id,
  })
  const { body, questionId } = draft.value
  const question = questionById(questionId) ?? asking.question
  const isEmpty = body.trim() === ''
  const save = () => {
    const sent = draft.value
    void action.run('save', () => saveAnswer(uid, { writtenOn: date, questionId, body }), {
      failed: "Didn't save. Try again",
      after: () => draft.drop(sent),
      leave: onDone,
    })
  }
  const skip = async () => {
    await noteAsked(uid, hijriYear, 'skipped', date)
    onDone()
  }
  return (
    <>
      <Text style={kicker(look)}>{asking.isEidMorning ? 'One more, if you like' : 'A question for tonight'}</Text>
      <Text style={face(look, 'semibold', 17, { lineHeight: 24 })}>{question.text}</Text>
      <TextBox
        multiline
        aria-label={question.text}
        value={body}
        onChangeText={(text) => draft.change({ body: text })}
        maxLength={ANSWER_MAX}
        style={styles.body}
      />
      <ErrorLine text={action.error} />
      <PrintedButton label="Save" loading={action.busy !== null} disabled={isEmpty && !stored} onPress={save} />
      {isEmpty && !stored && <LinkText tone="quiet" label="Skip tonight" onPress={() => void skip()} />}
      <Soft size={13} text="Only you can read this." />
    </>
  )
}

const styles = StyleSheet.create({ card: { gap: 10 }, body: { minHeight: 130 } })
