import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { PROGRAM_LETTERS_APPROVED } from '@/core/switches'
import { Envelope } from '@/features/letters/envelope'
import { tap } from '@/ui/haptics'
import { Card, Chip } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, LinkText, SheetTitle } from '@/ui/screen-kit'
import { PROGRAM_LETTERS, type ProgramLetter, unlockedWeeks } from './letter-texts'
import { loadOpens, markOpened } from './letters-store'

type Props = { planId: string; templateId: string; planTitle: string; day: number | null }

/** The letters that have come: the latest one still closed, those that were opened, and the one that is being read. */
export function WeeklyLetters({ planId, templateId, planTitle, day }: Props) {
  const look = useNotebook()
  const uid = useUserId()
  const letters = unlockedWeeks(day, PROGRAM_LETTERS[templateId] ?? [])
  const { data, failed, change } = useLoad(letters.length > 0 ? `letter-opens:${uid}:${planId}` : null, () =>
    loadOpens(planId, uid),
  )
  const [reading, setReading] = useState<ProgramLetter | null>(null)
  const [error, setError] = useState<string | null>(null)
  // What can't be read counts as closed.
  if (letters.length === 0 || data?.state === 'missing' || (!data && !failed)) return null
  const opened = data?.value ?? []

  const mark = (weeks: (now: number[]) => number[]) => change((now) => withValue(now, weeks))

  const open = async (letter: ProgramLetter) => {
    tap()
    setError(null)
    setReading(letter)
    const { week } = letter
    if (opened.includes(week)) return
    mark((weeks) => [...weeks, week])
    if (await markOpened(planId, uid, week)) return
    mark((weeks) => weeks.filter((one) => one !== week))
    setError("Couldn't mark it opened. It will wait for you next time.")
  }
  const next = letters.findLast(({ week }) => !opened.includes(week))
  const read = letters.filter(({ week }) => opened.includes(week))
  return (
    <View style={styles.letters}>
      {reading ? (
        <OpenLetter letter={reading} onFold={() => setReading(null)} />
      ) : (
        <>
          {next && (
            <Envelope
              paper={{ bg: look.sheet, ink: look.ink, rule: look.line }}
              stamp="✉️"
              from={`Week ${next.week} of ${planTitle}`}
              line="A letter for this week"
              seal="W"
              onPress={() => void open(next)}
            />
          )}
          {read.length > 0 && (
            <ChipRow>
              {read.map((letter) => (
                <Chip key={letter.week} label={`Week ${letter.week} letter`} onPress={() => void open(letter)} />
              ))}
            </ChipRow>
          )}
        </>
      )}
      <ErrorLine text={error} />
    </View>
  )
}

function OpenLetter({ letter, onFold }: { letter: ProgramLetter; onFold: () => void }) {
  const look = useNotebook()
  const { week, title, body } = letter
  return (
    <Card style={styles.open}>
      <Text style={kicker(look)}>{PROGRAM_LETTERS_APPROVED ? `Week ${week}` : `Week ${week} · Draft letter`}</Text>
      <SheetTitle text={title} />
      <Text style={face(look, 'regular', 16, { lineHeight: 25 })}>{body}</Text>
      <LinkText label="Fold it away" onPress={onFold} />
    </Card>
  )
}

const styles = StyleSheet.create({
  letters: { gap: 10, marginBottom: 14 },
  open: { gap: 12, marginBottom: 0 },
})
