import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { uuidv4 } from '@/core/ids'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { HelplineSheet } from '@/features/moods/support/helpline-sheet'
import { ButtonRow } from '@/ui/foot'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Gliding, Sheet, SheetBody } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { type Action, SheetTitle, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { hideForMe } from './hide-list'
import { NOTES, type ReasonChoice, reasonsFor, saysEnough, thanksFor } from './report-reasons'
import { type ReportReason, type ReportTarget, sendReport } from './report-store'
import { useReportTargets } from './use-report-targets'

type Props = {
  visible: boolean
  targetType: string
  targetId?: string
  about?: string
  fallback?: ReportTarget
  onClose: () => void
  onReported?: () => void
}

/** Each opening begins with an empty form. */
export function ReportSheet({ visible, onClose, onReported, ...target }: Props) {
  const action = useAction({ shown: visible })
  const [opening, setOpening] = useState(0)
  const [sent, setSent] = useState<ReportReason | null>(null)
  const [helping, setHelping] = useState(false)

  const close = () => {
    // Whoever leaves while it is being sent would never hear that it failed.
    if (action.busy !== null) return
    action.say(null)
    setOpening((last) => last + 1)
    setSent(null)
    onClose()
    if (sent) onReported?.()
  }
  const thank = (reason: ReportReason) => {
    setSent(reason)
    setHelping(reason === 'self_harm')
  }

  return (
    <>
      <Sheet bare visible={visible} onClose={close}>
        {sent ? (
          <Thanks targetType={target.targetType} reason={sent} onClose={close} />
        ) : (
          <ReportForm
            key={opening}
            {...target}
            action={action}
            onClose={close}
            onSent={thank}
            onFailed={(reason) => setHelping(reason === 'self_harm')}
          />
        )}
      </Sheet>
      <HelplineSheet
        visible={helping}
        onClose={() => setHelping(false)}
        title="If someone is in danger"
        intro="A report alone may not reach anyone quickly enough. If you know the person, these services can help you help them, or help you."
      />
    </>
  )
}

type FormProps = Omit<Props, 'visible' | 'onReported'> & {
  action: Action
  onSent: (reason: ReportReason) => void
  onFailed: (reason: ReportReason) => void
}

function ReportForm({ targetType, targetId, about, fallback, action, onClose, onSent, onFailed }: FormProps) {
  const uid = useUserId()
  const accepted = useReportTargets()
  // Kept until it is filed: an answer that got lost and a second press make one report.
  const [id] = useState(uuidv4)
  const [reason, setReason] = useState<ReportReason | null>(null)
  const [details, setDetails] = useState('')
  const isConcern = targetType === 'concern'

  const send = async () => {
    if (!reason || !(isConcern || targetId)) return
    const report = { id, targetType, targetId, reason, details: about ? `About ${about}\n${details}` : details }
    const isSent = await action.run('send', () => sendReport(uid, report, fallback), {
      failed: 'The report did not send. Check your connection and try again.',
      after: async () => {
        if (targetId && !isConcern) await hideForMe(uid, targetType, targetId)
        onSent(reason)
      },
    })
    if (!isSent) onFailed(reason)
  }

  return (
    <SheetBody
      error={action.error}
      foot={
        <ButtonRow>
          <QuietButton label="Cancel" disabled={action.busy !== null} onPress={onClose} />
          <PrintedButton
            label={isConcern ? 'Send' : 'Report'}
            disabled={!reason || !saysEnough(targetType, details)}
            loading={action.busy !== null}
            onPress={send}
          />
        </ButtonRow>
      }
    >
      <SheetTitle text={isConcern ? 'Report a safety concern' : 'What is wrong?'} />
      <Soft
        style={styles.intro}
        text={
          isConcern
            ? 'Tell us what happened. If a child is in danger right now, call your local emergency number first.'
            : 'Reports are anonymous. The person will not be told who reported them.'
        }
      />
      <View role="radiogroup" style={styles.reasons}>
        {reasonsFor(targetType, accepted).map(({ key, ...words }) => (
          <Gliding key={key}>
            <Reason {...words} chosen={key === reason} onPress={() => setReason(key)} />
            {/* Below all of them a small phone would hide it. */}
            {key === reason && NOTES[key] && <Soft text={NOTES[key]} style={styles.note} />}
          </Gliding>
        ))}
      </View>
      <Gliding>
        <TextBox
          multiline
          maxLength={1000}
          value={details}
          onChangeText={setDetails}
          placeholder={isConcern ? 'What happened? Where did you see it?' : 'Anything else we should know (optional)'}
        />
      </Gliding>
    </SheetBody>
  )
}

type ReasonProps = Omit<ReasonChoice, 'key'> & { chosen: boolean; onPress: () => void }

function Reason({ label, hint, chosen, onPress }: ReasonProps) {
  const look = useNotebook()
  const ink = chosen ? look.page : look.ink
  return (
    <Pressable
      role="radio"
      aria-checked={chosen}
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [
        styles.reason,
        chosen
          ? { backgroundColor: look.ink, borderColor: look.ink }
          : { backgroundColor: look.sheet, borderColor: look.lineStrong },
        pressed && styles.pressed,
      ]}
    >
      <Text style={face(look, 'semibold', 15, { color: ink, lineHeight: 20 })}>{label}</Text>
      <Text style={face(look, 'regular', 13, { color: chosen ? ink : look.inkSoft, lineHeight: 18 })}>{hint}</Text>
    </Pressable>
  )
}

function Thanks({ targetType, reason, onClose }: { targetType: string; reason: ReportReason; onClose: () => void }) {
  const look = useNotebook()
  return (
    <SheetBody style={styles.thanks} foot={<PrintedButton label="Done" onPress={onClose} />}>
      <View aria-hidden style={[styles.badge, { backgroundColor: look.greenTint }]}>
        <Icon name="checkmark" size={26} color={look.green} />
      </View>
      <SheetTitle text={targetType === 'concern' ? 'Sent' : 'Reported'} />
      <Soft text={thanksFor(targetType)} style={styles.centred} />
      {reason === 'child_safety' && (
        <Soft text="If a child is in danger right now, call your local emergency number." style={styles.centred} />
      )}
    </SheetBody>
  )
}

const styles = StyleSheet.create({
  intro: { marginTop: 6 },
  reasons: { gap: 8, marginTop: 16, marginBottom: 14 },
  reason: { borderWidth: 1, borderRadius: 12, paddingHorizontal: 14, paddingVertical: 10, gap: 1 },
  pressed: { opacity: 0.7 },
  note: { marginVertical: 8 },
  thanks: { alignItems: 'center', gap: 10, paddingTop: 8 },
  badge: { width: 52, height: 52, borderRadius: 26, alignItems: 'center', justifyContent: 'center' },
  centred: { textAlign: 'center' },
})
