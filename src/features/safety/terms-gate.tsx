import { useEffect, useInsertionEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Answer } from '@/core/data/answer'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ButtonRow } from '@/ui/foot'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { acceptTerms, GUIDELINES } from './guidelines'
import { makeTermsWait } from './terms-wait'

/**
 * Shows the guidelines once, before somebody first shares what others can see. The screen draws `termsSheet`, and sends what
 * reaches others through the gate:
 *
 *   const gate = useTermsGate(uid)
 *   action.run('post', () => gate.send(() => addOnce('thoughts', row, …)))
 *
 * `withTerms` is for what has to wait before anything is sent, such as a recording.
 */
export function useTermsGate(uid: string) {
  const [visible, setVisible] = useState(false)
  const [wait] = useState(() => makeTermsWait(setVisible))
  // Left with the guidelines open, whoever waits for them gets the refusal back.
  useEffect(() => wait.closed, [wait])
  // Other effects end also while another page lies over this one.
  useInsertionEffect(() => wait.leave, [wait])
  return {
    send: <T,>(write: () => Promise<Answer<T>>) => wait.send(uid, write),
    withTerms: (action: () => unknown) => wait.behind(uid, action),
    termsSheet: <TermsSheet visible={visible} onClose={wait.closed} onAgreed={wait.agreed} />,
  }
}

type Props = { visible: boolean; onClose: () => void; onAgreed: () => void }

export function TermsSheet({ visible, onClose, onAgreed }: Props) {
  const look = useNotebook()
  const action = useAction({ shown: visible })
  const close = () => {
    if (action.busy !== null) return
    action.say(null)
    onClose()
  }
  const agree = () =>
    action.run('agree', acceptTerms, {
      failed: 'Could not save that. Check your connection and try again.',
      after: onAgreed,
    })

  return (
    <Sheet
      visible={visible}
      onClose={close}
      error={action.error}
      foot={
        <ButtonRow>
          <QuietButton label="Not now" disabled={action.busy !== null} onPress={close} />
          <PrintedButton label="I agree" loading={action.busy !== null} onPress={agree} />
        </ButtonRow>
      }
    >
      <SheetTitle text="Community guidelines" />
      <Soft
        style={styles.intro}
        text="Once, before you share anything others can see. Your journal and everything private are never affected."
      />
      {GUIDELINES.map(({ title, body }, at) => (
        <View key={title} style={styles.rule}>
          <Text style={face(look, 'semibold', 15, { minWidth: 12, color: look.inkSoft, lineHeight: 21 })}>
            {at + 1}
          </Text>
          <View style={styles.words}>
            <Text style={face(look, 'semibold', 15, { lineHeight: 21 })}>{title}</Text>
            <Text style={face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20 })}>{body}</Text>
          </View>
        </View>
      ))}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  intro: { marginTop: 6, marginBottom: 16 },
  rule: { flexDirection: 'row', gap: 12, marginBottom: 14 },
  words: { flex: 1, gap: 2 },
})
