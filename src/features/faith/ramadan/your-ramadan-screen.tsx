import { Redirect } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { shiftDay } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { FAITH_ENABLED } from '@/core/switches'
import { useParams } from '@/core/use-params'
import { rise } from '@/ui/motion-kit'
import { Card, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, Soft } from '@/ui/screen-kit'
import { loadAnswers, loadRamadanDays } from '../faith-store'
import { useFaith } from '../use-faith'
import {
  eidOf,
  eveningBefore,
  isQadrNight,
  nightOn,
  questionById,
  type RamadanYear,
  ramadanFigures,
} from './ramadan-rules'

/** By so much the dates of a month may have been corrected after something was written or marked. */
const CORRECTED_DAYS = 15

async function loadRamadan(uid: string, year: RamadanYear) {
  const [from, to] = [shiftDay(year.firstFastOn, -CORRECTED_DAYS), shiftDay(eidOf(year), CORRECTED_DAYS)]
  const [answers, days] = await Promise.all([loadAnswers(uid, from, to), loadRamadanDays(uid, from, to)])
  if (answers.state !== 'ready') return answers
  if (days.state !== 'ready') return days
  return { state: 'ready' as const, value: { answers: answers.value, figures: ramadanFigures(days.value) } }
}

/** After a correction an evening may belong to no night any more. */
function headingOf(year: RamadanYear, date: string): string {
  if (date === eidOf(year)) return 'Eid al-Fitr'
  const night = date === eveningBefore(year, eidOf(year)) ? 30 : nightOn(year, date)
  return night ? `${isQadrNight(night) ? '🌙 ' : ''}Night ${night}` : dateWords(date, 'shortDay')
}

/** A Ramadan in the person's own words. */
export default function YourRamadanScreen() {
  const look = useNotebook()
  const uid = useUserId()
  const today = useToday()
  const { year: wanted = '' } = useParams<{ year?: string }>()
  const faith = useFaith(uid)
  const years = faith.data?.state === 'ready' ? faith.data.value.years : null
  const year = years?.find(({ hijriYear, firstFastOn }) =>
    /^\d{4}$/.test(wanted) ? hijriYear === Number(wanted) : firstFastOn <= today,
  )
  const load = useLoad(
    year ? `your-ramadan:${uid}:${year.firstFastOn}:${year.eidOn}` : null,
    async () => (year ? loadRamadan(uid, year) : null),
    ['ramadan_answers', 'ramadan_days'],
    `ramadan:year-${year?.hijriYear}`,
  )
  if (!FAITH_ENABLED) return <Redirect href="/" />
  if (faith.data?.state === 'missing' || load.data?.state === 'missing') return <Redirect href="/" />
  // Another phone may have confirmed it just now.
  if (years && !year && (faith.fresh || faith.failed)) return <Redirect href="/faith" />
  const read = load.data?.state === 'ready' ? load.data.value : null
  // Nobody is told that they didn't write by what was read before they did.
  const shown = load.fresh || read?.answers.length ? read : null
  return (
    <Page
      header={
        <PageHeader
          title={year ? `Your Ramadan ${year.hijriYear}` : 'Your Ramadan so far'}
          onBack={() => goBack('/faith')}
        />
      }
      load={!years ? { ...faith, data: null } : load.fresh || shown ? load : { ...load, data: null }}
      failed="Couldn't load this"
    >
      {shown && year && shown.answers.length === 0 && (
        <Card>
          <Soft text="You didn't write this year, and that is fine." />
        </Card>
      )}
      {shown && year && shown.answers.length > 0 && (
        <>
          <View style={styles.lead}>
            {today >= shiftDay(eidOf(year), -1) && <Soft text="Eid mubarak. This is your Ramadan, in your words." />}
            {shown.figures.map((line) => (
              <Soft key={line} text={line} />
            ))}
          </View>
          {shown.answers.map(({ writtenOn, questionId, body }, at) => (
            <Animated.View key={writtenOn} entering={rise(at)}>
              <Card>
                <Text role="heading" aria-level={2} style={kicker(look)}>
                  {headingOf(year, writtenOn)}
                </Text>
                <Soft text={questionById(questionId)?.text ?? ''} />
                <Text selectable style={face(look, 'regular', 15.5, { lineHeight: 23, marginTop: 6 })}>
                  {body}
                </Text>
              </Card>
            </Animated.View>
          ))}
        </>
      )}
    </Page>
  )
}

const styles = StyleSheet.create({ lead: { gap: 4, marginBottom: 14 } })
