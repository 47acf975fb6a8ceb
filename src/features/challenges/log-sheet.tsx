import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { cutText, wordsOrNull } from '@/core/cut-text'
import { useChanges } from '@/core/data/use-changes'
import { useLoad } from '@/core/data/use-load'
import { lastDone } from '@/core/date-words'
import { useOpenedDay } from '@/core/day/use-opened-day'
import { useToday } from '@/core/day/use-today'
import { dayWord } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { showDialog } from '@/platform/dialog'
import { ButtonRow } from '@/ui/foot'
import { select } from '@/ui/haptics'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { InkAction, PrintedButton, QuietButton, TickBox } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { OtherVersion, SectionLabel, SheetTitle, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { activityOffer, asRead, type Challenge, formatAmount, MAX_NOTE, parseAmount, unitWord } from './challenge-rules'
import { type DayLog, deleteLog, loadActivityToday, loadLog, saveLog } from './challenge-store'
import { NumberField } from './number-field'

/** What a sheet was opened for: a challenge, and what the person had logged there on that day. */
export type Logging = { challenge: Challenge; existing: DayLog | null }

type Props = {
  /**
   * Null while it is closed. It is kept from the press that opened it: what stands below may load a new day meanwhile, and
   * must go on drawing the sheet.
   */
  logging: Logging | null
  onClose: () => void
  /** With what is logged now, null after it was taken back, and for which day. */
  onSaved: (log: DayLog | null, day: string) => void
}

/** Today's entry in a challenge: a tick, or an amount. */
export function ChallengeLogSheet({ logging, onClose, onSaved }: Props) {
  return (
    <Sheet bare visible={logging !== null} onClose={onClose}>
      {logging && (
        <LogForm
          key={logging.challenge.id}
          challenge={logging.challenge}
          stored={logging.existing}
          onClose={onClose}
          onSaved={onSaved}
        />
      )}
    </Sheet>
  )
}

type FormProps = Pick<Props, 'onClose' | 'onSaved'> & { challenge: Challenge; stored: DayLog | null }

function LogForm({ challenge, stored, onClose, onSaved }: FormProps) {
  const { id, kind, title } = challenge
  const look = useNotebook()
  const { uid, day, key, existing, form, show } = useLogForm(challenge, stored)
  const { value: words, change } = form
  const action = useAction({ form: key, close: onClose })
  const back = useAction({ form: `${key} back`, close: onClose })
  const isBusy = action.busy !== null || back.busy !== null
  const today = useToday()

  const amount = amountOf(challenge, words) ?? null
  const save = () => {
    if (amount === null) return
    const log = { amount, note: wordsOrNull(words.note, MAX_NOTE) }
    const columns = ({ note, ...entry }: Partial<Entry>) => ({ amount: amountOf(challenge, entry), note })
    // As it will be stored, so that it is known again when it comes back.
    if (kind === 'amount') change({ amount: String(amount) })
    return action.run(
      'save',
      () => form.save((_changes, seen) => saveLog({ id, uid, date: day }, log, seen.map(columns)), !existing),
      {
        after: () => {
          show(log)
          onSaved(log, day)
        },
        close: onClose,
      },
    )
  }
  const takeBack = () => {
    action.say(null)
    return back.run('back', () => deleteLog(id, uid, day), {
      failed: "That didn't go through. Try again.",
      after: () => {
        show(null)
        onSaved(null, day)
      },
      close: () => {
        void form.drop()
        onClose()
      },
    })
  }
  const askBack = () =>
    showDialog({
      title: `Take ${lastDone(day, today)}'s log back?`,
      message: 'It comes off the shared total too.',
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        { text: 'Take it back', style: 'destructive', onPress: takeBack },
      ],
    })

  return (
    <SheetBody
      error={action.error ?? back.error}
      foot={
        <ButtonRow>
          {existing ? (
            <QuietButton label="Take it back" disabled={isBusy} onPress={askBack} />
          ) : (
            <QuietButton label="Not now" disabled={isBusy} onPress={onClose} />
          )}
          <PrintedButton
            label={existing ? 'Save change' : 'Save'}
            loading={isBusy}
            disabled={amount === null}
            onPress={save}
          />
        </ButtonRow>
      }
    >
      <Text style={[kicker(look), styles.over]}>
        {existing ? `${dayWord(day, today)}'s log` : `Log ${lastDone(day, today)}`}
      </Text>
      <SheetTitle text={title} />
      <View style={styles.entry}>
        {kind === 'amount' ? (
          <AmountEntry
            unit={challenge.unit}
            day={day}
            typed={words.amount}
            onChange={(typed) => change({ amount: typed })}
          />
        ) : (
          <DidIt
            label={`I did it ${lastDone(day, today)}`}
            done={words.did}
            onPress={() => change({ did: !words.did })}
          />
        )}
      </View>
      <SectionLabel text="A note, if you like" right={`${words.note.length} of ${MAX_NOTE}`} />
      <TextBox
        multiline
        aria-label="A note, if you like"
        placeholder="Only you see this."
        maxLength={MAX_NOTE}
        value={words.note}
        onChangeText={(note) => change({ note: cutText(note, MAX_NOTE) })}
      />
      <OtherVersion
        form={form}
        action={action}
        says={{
          amount: (typed) =>
            typed && `${typed} ${unitWord(kind, challenge.unit, parseAmount(typed, challenge.unit) ?? 2)}`,
          note: true,
        }}
      />
    </SheetBody>
  )
}

type Entry = { amount: string; did: boolean; note: string }

/** What was left out isn't spoken of. */
function amountOf({ kind, unit }: Challenge, { amount, did }: Partial<Entry>): number | null | undefined {
  if (kind === 'amount') return amount === undefined ? undefined : parseAmount(amount, unit)
  return did === undefined ? undefined : did ? 1 : null
}

/** A day's entry while it is changed: of the day on which the sheet was opened, as midnight may pass meanwhile. */
function useLogForm({ id, kind }: Challenge, stored: DayLog | null) {
  const uid = useUserId()
  const isBegun = useRef(false)
  const day = useOpenedDay(async () => isBegun.current)
  const [opened] = useState({ day, existing: stored })
  const load = useLoad(`challenge-log:${uid}:${id}:${day}`, () => loadLog(id, uid, day), ['challenge_logs'])
  const existing =
    load.fresh && load.data?.state === 'ready' ? load.data.value : day === opened.day ? opened.existing : null
  const key = `wendlow:challenge-log:draft:${uid}:${id}:${day}`
  const form = useChanges<Entry>(key, {
    amount: existing && kind === 'amount' ? String(existing.amount) : '',
    did: true,
    note: existing?.note ?? '',
  })
  const begun = Object.keys(form.changes).length > 0
  useEffect(() => {
    isBegun.current = begun
  }, [begun])
  /** What is stored now stays on the sheet while it goes. */
  const show = (log: DayLog | null) => load.change(() => ({ state: 'ready', value: log }))
  return { uid, day, key, existing, form, show }
}

type AmountProps = { unit: string | null; day: string; typed: string; onChange: (typed: string) => void }

function AmountEntry({ unit, day, typed, onChange }: AmountProps) {
  const uid = useUserId()
  const today = useToday()
  const sessions = useLoad(`activity-sessions:${uid}:${day}`, () => loadActivityToday(uid, day), ['activity_sessions'])
  const offer = activityOffer(sessions.data ?? [], unit)
  // Nothing typed yet reads "pages", not "page".
  const word = unitWord('amount', unit, parseAmount(typed, unit) ?? 2)
  return (
    <>
      <NumberField
        label={`How much ${lastDone(day, today)}?`}
        unit={word}
        aria-label={`Amount in ${word}`}
        keyboardType="decimal-pad"
        placeholder="0"
        maxLength={12}
        value={typed}
        onChangeText={(text) => onChange(text.slice(0, 12))}
        onBlur={() => {
          const read = asRead(typed, unit)
          if (read !== typed) onChange(read)
        }}
      />
      {offer && (
        <View style={styles.offer}>
          <Soft text={offer.text} style={styles.words} />
          <InkAction
            label="Use it"
            spoken={`Use ${formatAmount(offer.amount)}`}
            onPress={() => onChange(String(offer.amount))}
          />
        </View>
      )}
    </>
  )
}

function DidIt({ label, done, onPress }: { label: string; done: boolean; onPress: () => void }) {
  const look = useNotebook()
  const press = () => {
    select()
    onPress()
  }
  return (
    <View style={styles.did}>
      <TickBox state={done ? 'done' : 'todo'} label="I did it" onPress={press} />
      <Pressable aria-hidden tabIndex={-1} onPress={press} style={styles.words}>
        <Text style={face(look, 'medium', 16, { lineHeight: 22 })}>{label}</Text>
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  over: { marginBottom: 4 },
  entry: { marginTop: 14 },
  offer: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 16 },
  did: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 18 },
  words: { flex: 1 },
})
