import { Redirect } from 'expo-router'
import { StyleSheet } from 'react-native'
import { readDraft } from '@/core/data/drafts'
import { useFirstWait } from '@/core/data/use-first-wait'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { useOpenedDay } from '@/core/day/use-opened-day'
import { parseDay } from '@/core/days'
import { useUserId } from '@/core/session/session'
import { FAITH_ENABLED } from '@/core/switches'
import { useParams } from '@/core/use-params'
import { heavyDay } from '@/features/health/heavy-day'
import { Card, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { answerDraftKey } from '../faith-store'
import { islamicDate, islamicLabel } from '../islamic-dates'
import { useFaith } from '../use-faith'
import { AnswerForm } from './answer-form'
import { noteAsked } from './asked'
import { DayControls } from './day-controls'
import { LastRamadanNote } from './last-ramadan-note'
import {
  fastDayOn,
  isQadrNight,
  nightOn,
  QADR_WORDS,
  questionById,
  questionOn,
  ramadanOf,
  stripTitle,
} from './ramadan-rules'
import { useRamadanDay } from './use-ramadan-day'

/** One evening of somebody's Ramadan, with its question. */
export default function NightScreen() {
  const uid = useUserId()
  const today = useOpenedDay(async (day) => (await readDraft(answerDraftKey(uid, day))) !== null)
  const params = useParams<{ date?: string }>()
  const wanted = parseDay(params.date)
  const date = wanted && wanted < today ? wanted : today
  const load = useFaith(uid)
  const faith = load.data?.state === 'ready' ? load.data.value : null
  const year = faith?.settings.ramadanOn ? ramadanOf(faith.years, date) : null
  const { marks, written, day, note, change } = useRamadanDay(FAITH_ENABLED ? uid : '', year, date)
  const mood = useLoad(
    FAITH_ENABLED && uid ? `ramadan-heavy-day:${uid}:${today}` : null,
    async () => ({ isHeavy: (await heavyDay(uid)) !== false }),
    ['journal_entries', 'mood_checkins'],
  )
  const isWaiting = useFirstWait(marks.loading || written.loading || !(mood.fresh || mood.failed))
  const answer = note?.answer ?? null
  if (!FAITH_ENABLED || load.data?.state === 'missing') return <Redirect href="/" />
  // What was written stays within reach when the month's first day was corrected since.
  const isElsewhere = faith && !year && !isWaiting && !(answer && faith.settings.ramadanOn)
  if (isElsewhere) return <Redirect href={`/day?date=${date}`} />

  const heavy = mood.data?.isHeavy ?? true
  const islamic = year && islamicDate(date, { moonShift: faith?.settings.moonShift, ramadan: year })
  const asking = year && questionOn(year, date, heavy)
  const question = asking?.question ?? (answer && questionById(answer.questionId))
  const leave = () => goBack(`/day?date=${date}`)
  const skip = async () => {
    if (year) await noteAsked(uid, year.hijriYear, 'skipped', date)
    leave()
  }
  return (
    <Page
      header={
        <PageHeader
          eyebrow={[dateWords(date, 'shortDay'), islamic && islamicLabel(islamic)].filter(Boolean).join(', ')}
          title={(year && stripTitle(year, date)) ?? 'Ramadan'}
          onBack={leave}
        />
      }
      load={{
        ...load,
        data: isWaiting ? null : faith,
        refresh: () => Promise.all([load.refresh(), marks.reload(), written.reload(), mood.reload()]),
      }}
      failed="Couldn't load this"
    >
      {({ settings, years }) => (
        <>
          {year && !heavy && isQadrNight(nightOn(year, date)) && <Soft text={QADR_WORDS} style={styles.line} />}
          {year && (fastDayOn(year, date) !== null || nightOn(year, date) !== null) && (
            <Card>
              {day ? (
                <DayControls key={date} uid={uid} year={year} day={day} settings={settings} onMarked={change} />
              ) : (
                <LoadError compact title="Couldn't load this" onRetry={marks.reload} />
              )}
            </Card>
          )}
          {question && (
            <Card style={styles.card}>
              {note ? (
                <AnswerForm
                  key={note.writtenOn}
                  uid={uid}
                  date={note.writtenOn}
                  heading={asking?.isEidMorning ? 'One more, if you like' : 'A question for tonight'}
                  question={question}
                  stored={answer}
                  onSkip={() => void skip()}
                  onDone={leave}
                />
              ) : (
                <>
                  <Soft text={question.text} />
                  <LoadError compact title="Couldn't load this" onRetry={written.reload} />
                </>
              )}
              {year && asking && !heavy && (
                <LastRamadanNote
                  key={`last ${date}`}
                  uid={uid}
                  years={years}
                  hijriYear={year.hijriYear}
                  night={asking.night}
                />
              )}
            </Card>
          )}
        </>
      )}
    </Page>
  )
}

const styles = StyleSheet.create({ card: { gap: 10 }, line: { marginBottom: 14 } })
