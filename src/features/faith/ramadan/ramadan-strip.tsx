import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useNow, useToday } from '@/core/day/use-today'
import { shiftDay } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, PrintedButton } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { ErrorLine, LinkText, SectionLabel, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { type Faith, type RamadanAnswer, saveRamadan } from '../faith-store'
import { islamicDate, islamicLabel } from '../islamic-dates'
import { useFaith } from '../use-faith'
import { type Asked, loadAsked, noteAsked } from './asked'
import { DayControls } from './day-controls'
import { LastRamadanNote } from './last-ramadan-note'
import {
  eidDue,
  eveningBefore,
  isMoonDue,
  isQadrNight,
  isYourRamadanDue,
  nightOn,
  QADR_WORDS,
  questionById,
  questionOn,
  type RamadanYear,
  ramadanNear,
  ramadanOf,
  stripTitle,
} from './ramadan-rules'
import { useRamadanDay } from './use-ramadan-day'

const NOT_SAVED = "Didn't save. Try again"
const NO_HOUR = 23

type Props = { uid: string; date: string; heavy: boolean }

/** A date of the person's own Ramadan. Before it begins, the evenings ask for the moon. */
export function RamadanStrip({ uid, date, heavy }: Props) {
  const today = useToday()
  const now = useNow()
  const load = useFaith(uid)
  const faith = load.data?.state === 'ready' && load.data.value.settings.ramadanOn ? load.data.value : null
  const year = faith && ramadanOf(faith.years, date)
  const hijriYear = year?.hijriYear ?? (date === today ? ramadanNear(today)?.hijriYear : undefined)
  const asked = useLoad(faith && hijriYear ? `ramadan-asked:${uid}:${hijriYear}` : null, () =>
    loadAsked(uid, hijriYear ?? 0),
  )
  if (!faith || !hijriYear || !asked.data) return null
  const hour = date === today ? new Date(now).getHours() : NO_HOUR
  const note = async (what: keyof Asked) => {
    await noteAsked(uid, hijriYear, what, date)
    await asked.reload()
  }
  const common = { uid, date, hour, asked: asked.data, note }
  if (year) return <Strip key={date} {...common} faith={faith} year={year} isToday={date === today} heavy={heavy} />
  const isConfirmed = faith.years.some((one) => one.hijriYear === hijriYear)
  const due = isMoonDue(hijriYear, isConfirmed, { date, hour, notYet: asked.data.moon })
  return due ? <MoonCard {...common} hijriYear={hijriYear} /> : null
}

type CommonProps = {
  uid: string
  date: string
  hour: number
  asked: Asked
  note: (what: keyof Asked) => Promise<void>
}

function MoonCard({ uid, date, hijriYear, note }: CommonProps & { hijriYear: number }) {
  const look = useNotebook()
  const action = useAction()
  const begin = () =>
    action.run('moon', () => saveRamadan(uid, hijriYear, { firstFastOn: shiftDay(date, 1) }, date), {
      failed: NOT_SAVED,
    })
  return (
    <Card style={styles.card}>
      <Text style={face(look, 'semibold', 16, { lineHeight: 22 })}>Has the new moon been announced where you are?</Text>
      <PrintedButton label="Yes, Ramadan begins tomorrow" loading={action.busy !== null} onPress={begin} />
      <LinkText tone="quiet" label="Not yet, ask me tomorrow" onPress={() => void note('moon')} />
      <ErrorLine text={action.error} />
    </Card>
  )
}

type StripProps = CommonProps & { faith: Faith; year: RamadanYear; isToday: boolean; heavy: boolean }

function Strip({ uid, date, hour, faith, year, isToday, heavy, asked, note }: StripProps) {
  const look = useNotebook()
  const action = useAction()
  const { marks, written, day, note: noted, change } = useRamadanDay(uid, year, date)
  const islamic = islamicDate(date, { moonShift: faith.settings.moonShift, ramadan: year })
  const eid = isToday ? eidDue(year, { date, hour, notYet: asked.eid }) : { due: false, canWait: false }
  const isSkipped = asked.skipped.some((day) => day === date || day === eveningBefore(year, date))
  const lookBack = opening(`/your-ramadan?year=${year.hijriYear}`)
  const confirmEid = () =>
    action.run('eid', () => saveRamadan(uid, year.hijriYear, { eidOn: shiftDay(date, 1) }, date), { failed: NOT_SAVED })
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Text style={[kicker(look), styles.fill]}>{stripTitle(year, date)}</Text>
        {islamic && <Soft size={13} text={islamicLabel(islamic)} />}
      </View>
      {!heavy && isQadrNight(nightOn(year, date)) && <Soft text={QADR_WORDS} />}
      {day ? (
        <DayControls uid={uid} year={year} day={day} settings={faith.settings} onMarked={change} />
      ) : (
        marks.failed && <LoadError compact title="Couldn't load this" onRetry={marks.reload} />
      )}
      {(noted || written.failed) && (noted?.answer || !isSkipped) && (
        <Question
          uid={uid}
          date={date}
          faith={faith}
          year={year}
          isToday={isToday}
          heavy={heavy}
          noted={noted}
          onRetry={written.reload}
          onSkip={() => void note('skipped')}
        />
      )}
      {eid.due && (
        <View style={styles.card}>
          <Text style={face(look, 'semibold', 16, { lineHeight: 22 })}>Is Eid tomorrow?</Text>
          <PrintedButton label="Yes, Eid mubarak" loading={action.busy !== null} onPress={confirmEid} />
          {eid.canWait && <LinkText tone="quiet" label="Not yet" onPress={() => void note('eid')} />}
          <ErrorLine text={action.error} />
        </View>
      )}
      {lookBack && isYourRamadanDue(year, date, hour) && <LinkText label="Your Ramadan so far" onPress={lookBack} />}
    </Card>
  )
}

type QuestionProps = Omit<StripProps, 'hour' | 'asked' | 'note'> & {
  /** Null: the answer couldn't be read. */
  noted: { answer: RamadanAnswer | null } | null
  onRetry: () => Promise<void>
  onSkip: () => void
}

function Question({ uid, date, faith, year, isToday, heavy, noted, onRetry, onSkip }: QuestionProps) {
  const look = useNotebook()
  const [isOpen, setOpen] = useState(false)
  const asking = questionOn(year, date, heavy)
  const write = opening(`/ramadan-night?date=${date}`)
  if (!asking || !write) return null
  const written = noted?.answer
  const question = (written && questionById(written.questionId)) ?? asking.question
  const title = asking.isEidMorning
    ? 'One more, if you like'
    : isToday
      ? 'A question for tonight'
      : "That night's question"
  return (
    <View>
      <SectionLabel text={title} open={isOpen} onPress={() => setOpen((open) => !open)} />
      {isOpen && (
        <View style={styles.card}>
          <Text style={face(look, 'semibold', 16, { lineHeight: 22 })}>{question.text}</Text>
          {written && (
            <Text numberOfLines={3} style={face(look, 'regular', 14.5, { lineHeight: 21 })}>
              {written.body}
            </Text>
          )}
          {noted ? (
            <View style={styles.head}>
              <LinkText label={written ? 'Edit' : 'Write'} onPress={write} />
              {!written && <LinkText tone="quiet" label="Skip tonight" onPress={onSkip} />}
            </View>
          ) : (
            <LoadError compact title="Couldn't load this" onRetry={onRetry} />
          )}
          {!heavy && <LastRamadanNote uid={uid} years={faith.years} hijriYear={year.hijriYear} night={asking.night} />}
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 16 },
  fill: { flex: 1 },
})
