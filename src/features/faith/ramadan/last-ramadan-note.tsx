import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Rule } from '@/ui/notebook-kit'
import { LinkText, Soft } from '@/ui/screen-kit'
import { loadAnswers } from '../faith-store'
import { eidOf, nightDate, nightOn, type RamadanYear } from './ramadan-rules'

const isLong = (text: string) => text.length > 160 || text.split('\n').length > 3

type Props = { uid: string; years: readonly RamadanYear[]; hijriYear: number; night: number }

/** What somebody wrote on the same night a year ago. */
export function LastRamadanNote({ uid, years, hijriYear, night }: Props) {
  const look = useNotebook()
  const [isOpen, setOpen] = useState(false)
  const last = years.find((year) => year.hijriYear === hijriYear - 1)
  const evening = last && nightDate(last, night)
  // After 29 days the last question came again on the morning of Eid.
  const date = evening && nightOn(last, evening) === null ? eidOf(last) : evening
  const load = useLoad(date ? `last-ramadan:${uid}:${date}` : null, () => loadAnswers(uid, evening ?? '', date ?? ''))
  const body = load.data?.state === 'ready' ? load.data.value.at(-1)?.body : null
  if (!body) return null
  return (
    <View style={styles.note}>
      <Rule />
      <Soft size={13} text={`Last Ramadan, night ${night}, you wrote:`} />
      <Text
        numberOfLines={isOpen || !isLong(body) ? undefined : 3}
        style={face(look, 'regular', 14.5, { lineHeight: 21 })}
      >
        {body}
      </Text>
      {!isOpen && isLong(body) && <LinkText label="Read it" onPress={() => setOpen(true)} />}
    </View>
  )
}

const styles = StyleSheet.create({ note: { gap: 6, marginTop: 10 } })
