import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Answer } from '@/core/data/answer'
import { timeAgo } from '@/core/date-words'
import { useNow } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ReasonSheet } from '@/features/safety/reason-sheet'
import { Icon } from '@/ui/icon'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, Soft, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { Tag } from '@/ui/theme-kit'
import { LEFT_TO, REASON_WORDS, STAFF_REFUSALS, TARGET_WORDS, textOf, UNSURE, wordOf } from '../staff-words'
import { type ChildCase, HIDE_IS_FINAL, HIDEABLE, hideCase, preserveCase } from './child-safety-store'

const WORDS = {
  ...STAFF_REFUSALS,
  'child_safety:cannot_hide': "This kind can't be hidden. Preserve and ban still works.",
  'child_safety:reason_required': 'Write a reason of at least 3 characters.',
  'child_safety:not_reported': 'There is no child safety report on this now.',
  offline: UNSURE,
  otherwise: "That didn't go through. Nothing changed. Try again.",
}

type Props = { item: ChildCase; onChanged: () => Promise<unknown> }

/** One report for a child's sake. */
export function CaseCard({ item, onChanged }: Props) {
  const look = useNotebook()
  const now = new Date(useNow())
  const action = useAction()
  const [asksReason, setAsksReason] = useState(false)
  const busy = action.busy !== null
  const { target_type: type, reports, media } = item
  const count = reports === 1 ? '1 report' : `${reports} reports`
  const faint = face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })

  /** It may have been done although no answer came: the lane tells. */
  const write = async (sent: Promise<Answer<unknown>>) => {
    const answer = await sent
    if (answer.state !== 'ready') void onChanged()
    return answer
  }
  const hide = () =>
    confirmAction(
      'Hide this for everyone?',
      HIDE_IS_FINAL.includes(type)
        ? "It is removed for everyone at once and can't be put back. Wendlow keeps a private record for 90 days so it can still be preserved."
        : 'It comes down for everyone at once. Wendlow keeps a private record for 90 days so it can still be preserved.',
      'Hide',
      () => void action.run('hide', () => write(hideCase(item)), { failed: WORDS, after: onChanged }),
    )
  const preserve = (reason: string) =>
    action.run('preserve', () => write(preserveCase(item, reason)), {
      failed: WORDS,
      after: () => {
        setAsksReason(false)
        return onChanged()
      },
    })
  const askToPreserve = () =>
    item.author_id
      ? confirmAction(
          'Preserve and ban?',
          "Wendlow keeps a private record for one year: the words, the files, the account and the reports. It is hidden for everyone if it isn't yet, and posting to others closes for the author. They get no notice; the reason shows only when they try to post. Next, write that reason.",
          'Continue',
          () => {
            action.say(null)
            setAsksReason(true)
          },
        )
      : confirmAction(
          'Preserve this report?',
          'Wendlow keeps the report and who sent it for one year, and closes it here.',
          'Preserve',
          () => void preserve('Kept for child safety'),
        )

  return (
    <Card style={{ borderColor: look.danger }}>
      <View style={styles.tags}>
        <Tag icon="alert-circle-outline" tone="danger" label={wordOf(REASON_WORDS, 'child_safety')} />
        <Tag label={TARGET_WORDS[type] ?? 'Item'} />
        {item.hidden_at && <Tag label="Hidden" />}
        {item.preserved_at && <Tag label="Preserved" />}
        {item.banned && <Tag label="Banned" />}
        <Text style={[faint, styles.age]}>{timeAgo(item.first_at, now)}</Text>
      </View>
      {item.gone ? (
        <Soft text="Already gone" />
      ) : (
        !!item.preview && (
          <Text numberOfLines={6} style={face(look, 'regular', 15, { lineHeight: 22 })}>
            {textOf(type, item.preview)}
          </Text>
        )
      )}
      {item.notes.length > 0 && <Text style={[kicker(look), styles.label]}>What reporters said</Text>}
      {item.notes.map((note) => (
        <Text key={note} style={face(look, 'regular', 14.5, { lineHeight: 21 })}>{`“${note}”`}</Text>
      ))}
      <Text style={[faint, styles.label]}>
        {type === 'concern' ? count : `${count} · ${item.author_name ?? 'Account deleted'}`}
      </Text>
      {media > 0 && (
        <View style={[styles.covered, { backgroundColor: look.raised }]}>
          <Icon name="eye-off-outline" size={18} color={look.inkSoft} />
          <Text style={[faint, styles.fill]}>
            {media === 1
              ? '1 file, covered. It never opens on a phone. Open it on the web admin, Child safety page, only if you need to see it to decide or to report it. Opening it is logged.'
              : `${media} files, covered. They never open on a phone. Open them on the web admin, Child safety page, only if you need to see them to decide or to report them. Opening them is logged.`}
          </Text>
        </View>
      )}
      <View style={styles.buttons}>
        {HIDEABLE.includes(type) && !item.hidden_at && !item.gone && (
          <QuietButton
            label="Hide at once"
            icon="eye-off-outline"
            saving={action.busy === 'hide'}
            disabled={busy}
            onPress={hide}
          />
        )}
        {!item.preserved_at && !item.left_to && (
          <QuietButton
            tone="danger"
            icon="lock-closed-outline"
            label={item.author_id ? 'Preserve and ban' : 'Preserve'}
            saving={action.busy === 'preserve'}
            disabled={busy}
            onPress={askToPreserve}
          />
        )}
      </View>
      {item.left_to && (
        // Whoever is here may hide what can be hidden.
        <Soft
          text={wordOf(LEFT_TO, item.left_to).replace('this', HIDEABLE.includes(type) ? 'the rest' : 'this')}
          style={styles.turn}
        />
      )}
      <ErrorLine text={asksReason ? null : action.error} />
      <ReasonSheet
        open={asksReason}
        title="Why the ban?"
        rules={['Broke the community guidelines.']}
        error={action.error}
        onClose={() => {
          action.say(null)
          setAsksReason(false)
        }}
        onSubmit={async (reason) => (await preserve(reason)) === true}
      />
    </Card>
  )
}

const styles = StyleSheet.create({
  tags: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 6, marginBottom: 8 },
  age: { marginLeft: 'auto' },
  label: { marginTop: 10, marginBottom: 4 },
  covered: { flexDirection: 'row', gap: 10, borderRadius: 12, padding: 12, marginTop: 6 },
  fill: { flex: 1 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginTop: 12 },
  turn: { marginTop: 8 },
})
