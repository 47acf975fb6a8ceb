import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { dateWords } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { shiftDay } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, Chip, PrintedButton } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, LinkText, Soft, useAction } from '@/ui/screen-kit'
import { DateStepper } from '../date-stepper'
import { saveRamadan } from '../faith-store'
import { isNotStarted, needsCheck, type RamadanYear, ramadanNear } from '../ramadan/ramadan-rules'

const BOUND_DAYS = 15
const EID_FROM_DAYS = 27
const NOT_SAVED = "Didn't save. Try again"

type Props = { uid: string; years: readonly RamadanYear[]; onTimesFailed: () => void }

/** When this year's Ramadan begins and ends for the person: their own word, not a calendar's. */
export function RamadanYearCard({ uid, years, onTimesFailed }: Props) {
  const look = useNotebook()
  const today = useToday()
  const action = useAction()
  const [date, setDate] = useState<string | null>(null)
  /** They were asked whether this date is right. */
  const [asked, setAsked] = useState<string | null>(null)
  const near = ramadanNear(today)
  if (!near) return null
  const { hijriYear, expected } = near
  const year = years.find((one) => one.hijriYear === hijriYear) ?? null
  const isBusy = action.busy !== null

  const open = (from: string | null) => {
    setAsked(null)
    setDate(from)
  }
  const write = async (change: Parameters<typeof saveRamadan>[2]) => {
    const saved = await saveRamadan(uid, hijriYear, change, today)
    if (saved.state === 'ready' && saved.value.timesFailed) onTimesFailed()
    return saved
  }
  const saveFirst = () => {
    if (!date) return
    if (needsCheck(hijriYear, date) && asked !== date) return setAsked(date)
    void action.run('first', () => write({ firstFastOn: date }), { failed: NOT_SAVED, after: () => open(null) })
  }
  const saveEid = (eidOn: string | null) =>
    year && void action.run('eid', () => write({ eidOn }), { failed: NOT_SAVED, feel: 'tap' })

  return (
    <Card>
      <Text role="heading" aria-level={2} style={kicker(look)}>{`Ramadan ${hijriYear}`}</Text>
      {year && (
        <View style={styles.row}>
          <Text style={face(look, 'regular', 15, { flex: 1, lineHeight: 21 })}>
            {`My first fast was on ${dateWords(year.firstFastOn, 'shortDay')}`}
          </Text>
          {!date && <LinkText label="Change" onPress={() => open(year.firstFastOn)} />}
        </View>
      )}
      {!year && isNotStarted(hijriYear, false, today) && <Soft text="Ramadan hasn't started for you yet" />}
      {!year && !date && <LinkText label="My first fast was on" onPress={() => open(expected)} />}
      {date && (
        <View style={styles.editor}>
          {!year && <Soft text="My first fast was on" />}
          <DateStepper
            date={date}
            from={shiftDay(expected, -BOUND_DAYS)}
            to={shiftDay(expected, BOUND_DAYS)}
            onChange={open}
          />
          {asked === date && <Soft text="Is that right?" />}
          <View style={styles.row}>
            <PrintedButton small label="Save" loading={isBusy} onPress={saveFirst} />
            <LinkText tone="quiet" label="Not now" disabled={isBusy} onPress={() => open(null)} style={styles.beside} />
          </View>
        </View>
      )}
      {year && (year.eidOn || today >= shiftDay(year.firstFastOn, EID_FROM_DAYS)) && (
        <>
          <Text style={[kicker(look), styles.kicker]}>Eid al-Fitr</Text>
          <ChipRow>
            {[29, 30].map((days) => {
              const eid = shiftDay(year.firstFastOn, days)
              return (
                <Chip
                  small
                  key={days}
                  label={dateWords(eid, 'shortDay')}
                  selected={year.eidOn === eid}
                  disabled={isBusy}
                  onPress={() => saveEid(year.eidOn === eid ? null : eid)}
                />
              )
            })}
          </ChipRow>
        </>
      )}
      <ErrorLine text={action.error} />
      <Soft
        size={13}
        text="Different countries and mosques begin Ramadan on different days. Wendlow asks you, so it is right for you."
        style={styles.note}
      />
    </Card>
  )
}

const styles = StyleSheet.create({
  beside: { alignSelf: 'center' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 16, minHeight: 40 },
  editor: { gap: 10, marginTop: 8 },
  kicker: { marginTop: 16, marginBottom: 8 },
  note: { marginTop: 12 },
})
