import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ButtonRow } from '@/ui/foot'
import { select } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { type HandedOn, handOnVision } from '../closing-store'
import { NOT_SAVED } from '../refusal'
import { ROLE_LINE, type TeamMember } from '../team-rules'

type Props = {
  visible: boolean
  visionId: string
  title: string
  /** Everybody in the goal but its owner. */
  others: TeamMember[]
  onClose: () => void
  /** The goal is another's now, and the person has left it. */
  onDone: () => void
}

const REFUSAL: Record<Extract<HandedOn, { ok: false }>['reason'], string> = {
  alone: 'Nobody else is in this team goal yet, so there is no one to hand it on to.',
  not_member: 'That person is no longer in this team goal. Pick someone else.',
  failed: NOT_SAVED,
}

/** Makes somebody else the owner of a goal, and leaves it. */
export function HandOnSheet({ visible, visionId, title, others, onClose, onDone }: Props) {
  const action = useAction({ shown: visible })
  // Null: the server chooses. Somebody who has left meanwhile stays chosen, so that no other becomes the heir by accident.
  const [heir, setHeir] = useState<string | null>(null)
  const isSending = action.busy !== null
  const inOrder = [...others].sort(
    (a, b) => Number(b.role === 'co_lead') - Number(a.role === 'co_lead') || a.name.localeCompare(b.name),
  )

  const close = () => {
    if (isSending) return
    action.say(null)
    onClose()
  }
  const choose = (id: string | null) => () => {
    action.say(null)
    setHeir(id)
  }
  const handOn = async () => {
    const handed = await handOnVision(visionId, heir)
    return handed.ok || REFUSAL[handed.reason]
  }
  return (
    <Sheet
      visible={visible}
      onClose={close}
      error={action.error}
      foot={
        <ButtonRow>
          <QuietButton label="Cancel" disabled={isSending} onPress={close} />
          <PrintedButton
            label="Hand on and leave"
            loading={isSending}
            onPress={() => void action.run('hand on', handOn, { close: onClose, leave: onDone })}
          />
        </ButtonRow>
      }
    >
      <SheetTitle lines={2} text={`Hand on ${title}`} />
      <Soft
        style={styles.about}
        text="Who looks after it now? They become the owner and you leave. Everything stays for the team."
      />
      <View role="radiogroup" style={styles.people}>
        <Choice
          label="Let Wendlow choose"
          line="The longest standing co-lead, then member"
          chosen={heir === null}
          disabled={isSending}
          onPress={choose(null)}
        />
        {inOrder.map(({ id, name, role }) => (
          <Choice
            key={id}
            label={name}
            line={ROLE_LINE[role]}
            chosen={heir === id}
            disabled={isSending}
            onPress={choose(id)}
          />
        ))}
      </View>
    </Sheet>
  )
}

type ChoiceProps = { label: string; line: string; chosen: boolean; disabled: boolean; onPress: () => void }

function Choice({ label, line, chosen, disabled, onPress }: ChoiceProps) {
  const look = useNotebook()
  return (
    <Pressable
      role="radio"
      aria-label={`${label}. ${line}`}
      aria-checked={chosen}
      disabled={disabled}
      onPress={() => {
        select()
        onPress()
      }}
      style={({ pressed }) => [
        styles.choice,
        { borderColor: chosen ? look.lineStrong : 'transparent' },
        chosen && { backgroundColor: look.raised },
        pressed && styles.pressed,
      ]}
    >
      <Icon
        name={chosen ? 'radio-button-on' : 'radio-button-off'}
        size={22}
        color={chosen ? look.amberText : look.inkFaint}
      />
      <View style={styles.words}>
        <Text numberOfLines={1} style={face(look, 'semibold', 15.5, { lineHeight: 21 })}>
          {label}
        </Text>
        <Soft size={13.5} text={line} />
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  about: { marginTop: 8 },
  people: { gap: 2, marginTop: 14, marginHorizontal: -8 },
  choice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 10,
    paddingVertical: 9,
    borderWidth: 1,
    borderRadius: 12,
  },
  pressed: { opacity: 0.7 },
  words: { flex: 1 },
})
