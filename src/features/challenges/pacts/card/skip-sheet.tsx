import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { cutText } from '@/core/cut-text'
import { lastDone } from '@/core/date-words'
import { useOpenedDay } from '@/core/day/use-opened-day'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { SKIP_REASONS } from '@/features/habit-rows/streak-rules'
import { ButtonRow } from '@/ui/foot'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { Chip, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, LinkText, SheetTitle, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { derivePact, type Pact, withMyDay } from '../pact'
import { type PactStatus, SKIPS_PER_WEEK } from '../pact-rules'
import { problemIn, RESTRICTED_SKIP_WORDS } from '../pact-words'
import { clearPactDay, logPactDay } from '../pacts-store'
import type { PactsPage } from '../use-pacts'
import { reasonOf, type SkipWords, wordsOf } from './card-words'

const MAX_NOTE = 160

type Props = {
  /** As it was when the sheet was opened; null while it is closed. */
  pact: Pact | null
  page: PactsPage
  onClose: () => void
}

/** Sets today aside, with a reason for the partner. */
export function PactSkipSheet({ pact, page, onClose }: Props) {
  // What wasn't saved is still there when the sheet is opened again for the same pact.
  const [kept, setKept] = useState<{ id: string; words: SkipWords } | null>(null)
  return (
    <Sheet bare visible={pact !== null} onClose={onClose}>
      {pact && (
        <SkipForm
          key={pact.id}
          pact={pact}
          page={page}
          typed={kept?.id === pact.id ? kept.words : null}
          onWords={(words) => setKept({ id: pact.id, words })}
          // What was typed since stays.
          onSent={() => setKept((now) => (now === kept ? null : now))}
          onClose={onClose}
        />
      )}
    </Sheet>
  )
}

type FormProps = Props & {
  pact: Pact
  typed: SkipWords | null
  onWords: (words: SkipWords) => void
  onSent: () => void
}

function SkipForm({ pact: opened, page, typed, onWords, onSent, onClose }: FormProps) {
  const look = useNotebook()
  const day = useOpenedDay(async () => typed !== null)
  const when = lastDone(day, useToday())
  const pact = derivePact(opened, page.uid, day)
  const words = typed ?? wordsOf(pact.myReason)
  const action = useAction({ form: `pact skip ${pact.id}` })
  const isSkipped = pact.mine === 'skipped'
  const noneLeft = !isSkipped && pact.skipsLeft === 0

  const save = (status: PactStatus | null) => {
    const reason = reasonOf(words)
    const write = async () =>
      problemIn(await (status ? logPactDay(pact.id, status, reason, day) : clearPactDay(pact.id, day)), {
        cap: 'You have used both skips this week.',
        waiting: 'Your partner has left this pact, so there is nothing to skip.',
        restricted: RESTRICTED_SKIP_WORDS,
      })
    return action.run(status ?? 'clear', write, {
      after: () => {
        if (status) onSent()
        if (day === page.today) page.show(withMyDay(pact, page.uid, day, status, reason))
      },
      close: onClose,
    })
  }

  return (
    <SheetBody
      error={action.error}
      foot={
        <ButtonRow>
          <QuietButton label={noneLeft ? 'Close' : 'Cancel'} disabled={action.busy !== null} onPress={onClose} />
          {!noneLeft && (
            <PrintedButton
              label="Mark skipped"
              loading={action.busy === 'skipped'}
              disabled={action.busy !== null}
              onPress={() => save('skipped')}
            />
          )}
        </ButtonRow>
      }
    >
      <SheetTitle text={`Skip ${pact.title} ${when}`} />
      <Soft
        text={`${when.charAt(0).toUpperCase()}${when.slice(1)} will not count and will not break your run. ${pact.partnerName} will see you skipped it.`}
        style={styles.line}
      />
      <Text style={face(look, 'medium', 14, { ...styles.line, lineHeight: 20 })}>{skipsWords(pact, when)}</Text>
      {!noneLeft && (
        <>
          <ChipRow style={styles.reasons}>
            {SKIP_REASONS.map((reason) => (
              <Chip
                key={reason}
                label={reason}
                selected={reason === words.reason}
                onPress={() => onWords({ ...words, reason: reason === words.reason ? '' : reason })}
              />
            ))}
          </ChipRow>
          <TextBox
            multiline
            placeholder="Anything to add, for your partner"
            maxLength={MAX_NOTE}
            value={words.note}
            onChangeText={(note) => onWords({ ...words, note: cutText(note, MAX_NOTE) })}
          />
        </>
      )}
      {isSkipped && (
        <LinkText
          tone="quiet"
          label={`Clear ${when} instead`}
          disabled={action.busy !== null}
          onPress={() => save(null)}
          style={styles.clear}
        />
      )}
    </SheetBody>
  )
}

function skipsWords({ mine, skipsLeft }: Pact, when: string): string {
  if (mine === 'skipped') return `You skipped ${when}. You can change the reason or clear it.`
  return skipsLeft === 0
    ? 'You have used both skips this week. A new week starts on Sunday.'
    : `${skipsLeft} of ${SKIPS_PER_WEEK} skips left this week.`
}

const styles = StyleSheet.create({
  line: { marginTop: 8 },
  reasons: { marginTop: 16, marginBottom: 14 },
  clear: { alignSelf: 'center', marginTop: 18 },
})
