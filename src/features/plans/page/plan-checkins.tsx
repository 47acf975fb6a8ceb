import { StyleSheet, View } from 'react-native'
import { dayLabel, timeWords } from '@/core/date-words'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { KeptWords } from '@/ui/kept-words'
import { PressableScale } from '@/ui/motion/press'
import { Card, CardHead, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ErrorLine, LinkText, OtherVersion, Soft, TextBox } from '@/ui/screen-kit'
import { confirmAction, LoadError } from '@/ui/states'
import { FEELS, feelOf } from '../feels'
import type { PlanCheckin } from './checkins-store'
import type { PlanMember } from './page-store'
import { type Checkins, checkinKey, usePlanCheckins } from './use-plan-checkins'

const HOLD_MS = 450
const MAX_NOTE = 500

type Props = {
  planId: string
  members: PlanMember[]
  /** While the plan runs. */
  canCheckIn: boolean
  weekLine: string | null
}

/** How today went for the plan, and what everybody in it said these last seven days. */
export function PlanCheckins({ planId, members, canCheckIn, weekLine }: Props) {
  const look = useNotebook()
  const state = usePlanCheckins(planId)
  const { uid, today, day, rows, failed, own, changing } = state
  if (!rows && !failed) return null

  // What is being written stays: when the others' words can't be loaded anew, and past midnight of the plan's last day.
  const asks = (canCheckIn || (changing && day < today)) && (!failed || changing) && (!own || changing)
  const saysOwn = canCheckIn && own !== null && !changing
  const listed = (rows ?? []).filter((row) => !(saysOwn && row === own) && !(asks && row === own))
  const names = new Map(members.map(({ id, name }) => [id, name]))
  const nameOf = (userId: string) => (userId === uid ? 'You' : (names.get(userId) ?? 'Someone in this plan'))
  return (
    <>
      <Card style={styles.card}>
        <CardHead title="Check in" />
        {weekLine && <Soft size={13.5} text={weekLine} />}
        {saysOwn && (
          <View style={styles.row}>
            <Text style={styles.emoji}>{feelOf(own.feel).emoji}</Text>
            <View style={styles.words}>
              <Text style={face(look, 'medium', 14.5, { lineHeight: 20 })}>
                Checked in at {timeWords(new Date(own.createdAt))} · {feelOf(own.feel).label}
              </Text>
              {own.note && <Soft text={own.note} />}
            </View>
            <LinkText label="Change" spoken="Change today's check in" onPress={state.begin} />
          </View>
        )}
        {asks && <Form state={state} day={dayLabel(day, today)} />}
        <ErrorLine text={state.error} />
        {failed && <LoadError compact onRetry={state.reload} />}
        {listed.length > 0 && (
          <View style={styles.list}>
            <Text style={[kicker(look), styles.label]}>The last 7 days</Text>
            {listed.map((row) => (
              <Said
                key={row.id}
                row={row}
                words={[nameOf(row.userId), dayLabel(row.date, today), feelOf(row.feel).label].join(' · ')}
                onHold={row.userId === uid ? () => state.remove(row) : undefined}
              />
            ))}
            {listed.some(({ userId }) => userId === uid) && (
              <Text style={face(look, 'regular', 12.5, { lineHeight: 17, color: look.inkSoft })}>
                Hold one of yours to take it back.
              </Text>
            )}
          </View>
        )}
        {!canCheckIn && !asks && !failed && listed.length === 0 && (
          <Soft text="Check ins open while the plan is running." />
        )}
      </Card>
      {/* Finished while one was being written, the plan takes it no more. */}
      {!canCheckIn && !asks && <KeptWords title="Your check in" draft={checkinKey(uid, planId, day)} field="note" />}
    </>
  )
}

function Form({ state, day }: { state: Checkins; day: string }) {
  const look = useNotebook()
  const { form, own } = state
  const { feel, note } = form.value
  const busy = state.action.busy !== null
  return (
    <View style={styles.form}>
      <Text style={face(look, 'semibold', 16, { lineHeight: 22 })}>
        How did {day === 'Today' || day === 'Yesterday' ? day.toLowerCase() : day} go for this plan?
      </Text>
      <View style={styles.feels}>
        {FEELS.map((one) => {
          const on = one.feel === feel
          return (
            <PressableScale
              key={one.feel}
              scaleTo={0.95}
              aria-selected={on}
              onPress={() => {
                tap()
                form.change({ feel: on ? null : one.feel })
              }}
              style={[
                styles.feel,
                { backgroundColor: on ? look.ink : look.page, borderColor: on ? look.ink : look.lineStrong },
              ]}
            >
              <Text aria-hidden style={styles.emoji}>
                {one.emoji}
              </Text>
              <Text style={face(look, 'semibold', 13.5, { lineHeight: 18, color: on ? look.page : look.ink })}>
                {one.label}
              </Text>
            </PressableScale>
          )
        })}
      </View>
      <TextBox
        multiline
        placeholder="One line about it, if you want"
        value={note}
        maxLength={MAX_NOTE}
        onChangeText={(text) => form.change({ note: text })}
      />
      <OtherVersion
        form={form}
        action={state.action}
        says={{ feel: (stored) => feelOf(stored ?? 0).label, note: true }}
      />
      <View style={styles.buttons}>
        {own && <QuietButton label="Cancel" disabled={busy} onPress={state.cancel} style={styles.button} />}
        <PrintedButton
          label={own ? 'Save change' : 'Check in'}
          loading={busy}
          disabled={feel === null}
          onPress={state.save}
          style={styles.button}
        />
      </View>
    </View>
  )
}

/** One's own is taken back by holding it. */
function Said({ row, words, onHold }: { row: PlanCheckin; words: string; onHold?: () => void }) {
  const look = useNotebook()
  const content = (
    <>
      <Text aria-hidden style={styles.emoji}>
        {feelOf(row.feel).emoji}
      </Text>
      <View style={styles.words}>
        <Text style={face(look, 'medium', 14, { lineHeight: 20 })}>{words}</Text>
        {row.note && <Soft text={row.note} />}
      </View>
    </>
  )
  if (!onHold) return <View style={styles.row}>{content}</View>
  const ask = () => {
    tap()
    confirmAction('Delete this check in?', '', 'Delete', onHold)
  }
  return (
    <Pressable
      delayLongPress={HOLD_MS}
      onLongPress={ask}
      accessibilityActions={[{ name: 'longpress', label: 'Delete this check in' }]}
      onAccessibilityAction={ask}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      {content}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: 10, borderRadius: 8 },
  pressed: { opacity: 0.6 },
  emoji: { fontSize: 18, lineHeight: 22 },
  words: { flex: 1, gap: 1 },
  form: { gap: 12 },
  feels: { flexDirection: 'row', gap: 8 },
  feel: { flex: 1, alignItems: 'center', gap: 3, paddingVertical: 10, borderWidth: 1, borderRadius: 14 },
  buttons: { flexDirection: 'row', gap: 10 },
  button: { flex: 1 },
  list: { gap: 10, marginTop: 4 },
  label: { marginBottom: 0 },
})
