import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { lastDone } from '@/core/date-words'
import { useOpenedDay } from '@/core/day/use-opened-day'
import { useToday } from '@/core/day/use-today'
import { shiftDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ButtonRow } from '@/ui/foot'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { Chip, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, LinkText, SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { derivePact, type Pact } from '../pact'
import { AWAY_MAX_DAYS, awayLine, untilWords } from '../pact-rules'
import { LEFT_WORDS, problemIn, RESTRICTED_WORDS } from '../pact-words'
import { endPactAway, setPactAway } from '../pacts-store'

/** By the days after today that they last. */
const SPANS = [
  { label: 'Today only', later: 0 },
  { label: '3 days', later: 2 },
  { label: 'A week', later: 6 },
  { label: '2 weeks', later: AWAY_MAX_DAYS - 1 },
]

type Props = {
  /** As it was when the sheet was opened; null while it is closed. */
  pact: Pact | null
  uid: string
  onClose: () => void
}

/** Days away from a pact: its run waits. */
export const PactAwaySheet = ({ pact, uid, onClose }: Props) => (
  <Sheet bare visible={pact !== null} onClose={onClose}>
    {pact && <AwayForm key={pact.id} pact={pact} uid={uid} onClose={onClose} />}
  </Sheet>
)

function AwayForm({ pact: opened, uid, onClose }: Props & { pact: Pact }) {
  const look = useNotebook()
  const day = useOpenedDay()
  const when = lastDone(day, useToday())
  const { id, title, partnerName, myAwayUntil } = derivePact(opened, uid, day)
  const [later, setLater] = useState<number | null>(null)
  const action = useAction({ form: `pact away ${id}` })

  const away = () => {
    if (later === null) return
    const write = async () =>
      problemIn(await setPactAway(id, shiftDay(day, later), day), {
        away_range: 'Away can be up to two weeks at a time, starting today.',
        waiting: LEFT_WORDS,
        restricted: RESTRICTED_WORDS,
      })
    return action.run('away', write, { close: onClose })
  }
  const back = () => action.run('back', async () => problemIn(await endPactAway(id, day)), { close: onClose })

  return (
    <SheetBody
      error={action.error}
      foot={
        <ButtonRow>
          <QuietButton label="Cancel" disabled={action.busy !== null} onPress={onClose} />
          <PrintedButton
            label={myAwayUntil ? 'Change it' : 'Mark away'}
            loading={action.busy === 'away'}
            disabled={later === null || action.busy !== null}
            onPress={away}
          />
        </ButtonRow>
      }
    >
      <SheetTitle text={`Away from ${title}`} />
      <Soft
        text={`Days you are away neither count nor break your run. ${partnerName} will see you are away.`}
        style={styles.line}
      />
      <Text style={face(look, 'medium', 14, { ...styles.line, lineHeight: 20 })}>
        {myAwayUntil
          ? `${awayLine('', true, myAwayUntil, day)} You can change when you are back.`
          : `It starts ${when}, for up to two weeks.`}
      </Text>
      <ChipRow style={styles.spans}>
        {SPANS.map((span) => (
          <Chip
            key={span.later}
            label={span.label}
            selected={span.later === later}
            onPress={() => setLater(span.later === later ? null : span.later)}
          />
        ))}
      </ChipRow>
      {later !== null && (
        <Soft text={later === 0 ? `Away ${when}.` : `Away until ${untilWords(shiftDay(day, later), day)}.`} />
      )}
      {myAwayUntil && (
        <LinkText
          tone="quiet"
          label="I am back now"
          disabled={action.busy !== null}
          onPress={back}
          style={styles.back}
        />
      )}
    </SheetBody>
  )
}

const styles = StyleSheet.create({
  line: { marginTop: 8 },
  spans: { marginTop: 16, marginBottom: 12 },
  back: { alignSelf: 'center', marginTop: 14 },
})
