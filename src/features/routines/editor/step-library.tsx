import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { FAITH_ENABLED } from '@/core/switches'
import { ButtonRow } from '@/ui/foot'
import { select } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { LinkText, SheetTitle, Soft } from '@/ui/screen-kit'
import type { RoutineKind, RoutinePart } from '../routine-rules'
import { LIBRARY, LIBRARY_GROUPS, type LibraryStep, pickerKinds, type StepGroup } from '../step-icons'

type Props = {
  visible: boolean
  onClose: () => void
  /** Which groups come first. */
  kind: RoutineKind | RoutinePart
  onAdd: (steps: LibraryStep[]) => void
  onOwn: () => void
}

const labelOf = (group: StepGroup) => LIBRARY_GROUPS.find(({ key }) => key === group)?.label ?? ''

/** Ready-made steps, to take several of them at once. */
export function StepLibrary({ visible, onClose, kind, onAdd, onOwn }: Props) {
  const [picks, setPicks] = useState<LibraryStep[]>([])
  const [asked, setAsked] = useState(false)
  const { first, more } = pickerKinds(kind, FAITH_ENABLED)
  // What was picked earlier is in view, and what was once shown stays.
  if (!asked && picks.some(({ group }) => more.includes(group))) setAsked(true)
  const toggle = (step: LibraryStep) =>
    setPicks(picks.includes(step) ? picks.filter((pick) => pick !== step) : [...picks, step])
  const add = () => {
    onAdd(picks)
    setPicks([])
  }
  const count = picks.length
  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      foot={
        <ButtonRow>
          <LinkText label="Type your own" onPress={onOwn} />
          <PrintedButton
            icon="add"
            label={count === 0 ? 'Add steps' : `Add ${count} ${count === 1 ? 'step' : 'steps'}`}
            disabled={count === 0}
            onPress={add}
          />
        </ButtonRow>
      }
    >
      <SheetTitle text="Add steps" />
      <Soft text="Tap all you want, then add them in one go." />
      {(asked ? [...first, ...more] : first).map((group) => (
        <Group key={group} group={group} picks={picks} onToggle={toggle} />
      ))}
      {!asked && more.length > 0 && (
        <LinkText
          label={`More kinds: ${more.map(labelOf).join(', ')} ›`}
          onPress={() => setAsked(true)}
          style={styles.more}
        />
      )}
    </Sheet>
  )
}

type GroupProps = { group: StepGroup; picks: LibraryStep[]; onToggle: (step: LibraryStep) => void }

function Group({ group, picks, onToggle }: GroupProps) {
  const look = useNotebook()
  return (
    <View style={styles.group}>
      <Text role="heading" aria-level={3} style={kicker(look)}>
        {labelOf(group)}
      </Text>
      <View style={styles.tiles}>
        {LIBRARY.filter((step) => step.group === group).map((step) => (
          <StepTile key={step.title} step={step} on={picks.includes(step)} onPress={() => onToggle(step)} />
        ))}
      </View>
    </View>
  )
}

function StepTile({ step, on, onPress }: { step: LibraryStep; on: boolean; onPress: () => void }) {
  const look = useNotebook()
  const ink = on ? look.page : look.ink
  return (
    <Pressable
      role="checkbox"
      aria-label={step.title}
      aria-checked={on}
      onPress={() => {
        select()
        onPress()
      }}
      style={({ pressed }) => [
        styles.tile,
        on
          ? { backgroundColor: look.ink, borderColor: look.ink }
          : { backgroundColor: look.sheet, borderColor: look.lineStrong },
        pressed && styles.pressed,
      ]}
    >
      <Icon name={step.icon} size={20} color={ink} />
      <Text numberOfLines={3} style={face(look, 'medium', 12, { ...styles.title, color: ink, lineHeight: 15 })}>
        {step.title}
      </Text>
      {on && <Icon name="checkmark" size={13} color={ink} style={styles.check} />}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  group: { gap: 9, marginTop: 16 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  // Three to a line, whatever the phone's width.
  tile: {
    flexBasis: '30%',
    flexGrow: 1,
    maxWidth: '32%',
    minHeight: 78,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 5,
    paddingHorizontal: 6,
    paddingVertical: 9,
    borderWidth: 1,
    borderRadius: 14,
  },
  pressed: { opacity: 0.7 },
  title: { textAlign: 'center' },
  check: { position: 'absolute', right: 6, top: 6 },
  more: { marginTop: 18 },
})
