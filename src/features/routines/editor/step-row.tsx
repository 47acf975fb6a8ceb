import { type ComponentRef, type ReactNode, useEffect, useRef } from 'react'
import { StyleSheet, type TextInput, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { TextBox } from '@/ui/screen-kit'
import { StepIcon } from '../marks'
import type { HabitChoice } from '../routines-store'
import type { StepDraft } from '../save-routine'
import { hasStepIcon } from '../step-icons'
import { stepSummary } from './draft-rules'
import { StepDetails } from './step-details'
import type { Shelf } from './use-shelf'

/** So long a sheet needs to go down, which would take the keyboard along. */
const FOCUS_AFTER_MS = 320

type Props = {
  step: StepDraft
  place: number
  count: number
  open: boolean
  habits: HabitChoice[] | null
  shelf: Shelf | null
  /** What the row is dragged by. */
  handle: ReactNode
  /** Counts how often the title was asked to take what is typed. */
  focusAsk: number
  onChange: (part: Partial<StepDraft>) => void
  onMove: (to: number) => void
  onRemove: () => void
  onToggle: () => void
}

/** One step of the form, with its details folded away. */
export function StepRow({ step, place, count, open, habits, shelf, handle, focusAsk, ...on }: Props) {
  const look = useNotebook()
  const title = useRef<ComponentRef<typeof TextInput>>(null)
  useEffect(() => {
    if (focusAsk === 0) return
    const timer = setTimeout(() => title.current?.focus(), FOCUS_AFTER_MS)
    return () => clearTimeout(timer)
  }, [focusAsk])
  const summary = open ? '' : stepSummary(step, habits, shelf !== null)

  return (
    <View style={[styles.step, { backgroundColor: look.sheet, borderTopColor: place > 0 ? look.line : look.sheet }]}>
      <View style={styles.line}>
        {handle}
        <View accessible role="img" aria-label={`Step ${place + 1}`} style={[styles.mark, { borderColor: look.line }]}>
          {hasStepIcon(step.title) ? (
            <StepIcon title={step.title} size={15} />
          ) : (
            <Text maxFontSizeMultiplier={1.2} style={face(look, 'semibold', 13)}>
              {place + 1}
            </Text>
          )}
        </View>
        <TextBox
          ref={title}
          value={step.title}
          onChangeText={(text) => on.onChange({ title: text })}
          aria-label={`Step ${place + 1}, its name`}
          placeholder="A step"
          maxLength={80}
          style={styles.title}
        />
      </View>
      <View style={styles.line}>
        <Pressable
          role="button"
          aria-label={`${open ? 'Less' : 'More'} about step ${place + 1}`}
          aria-expanded={open}
          hitSlop={{ top: 8, bottom: 8 }}
          onPress={() => {
            tap()
            on.onToggle()
          }}
          style={styles.toggle}
        >
          <Text style={face(look, 'semibold', 13, { color: look.amberText, lineHeight: 18 })}>
            {open ? 'Less' : 'More'}
          </Text>
          <Icon name={open ? 'chevron-up' : 'chevron-down'} size={13} color={look.amberText} />
        </Pressable>
        <GlyphButton
          icon="chevron-up"
          label={`Move step up, step ${place + 1}`}
          disabled={place === 0}
          onPress={() => on.onMove(place - 1)}
        />
        <GlyphButton
          icon="chevron-down"
          label={`Move step down, step ${place + 1}`}
          disabled={place === count - 1}
          onPress={() => on.onMove(place + 1)}
        />
        <GlyphButton icon="trash-outline" label={`Remove step ${place + 1}`} onPress={on.onRemove} />
      </View>
      {summary !== '' && (
        <Text style={face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 18 })}>{summary}</Text>
      )}
      {open && <StepDetails step={step} habits={habits} shelf={shelf} onChange={on.onChange} />}
    </View>
  )
}

type GlyphProps = { icon: IconName; label: string; disabled?: boolean; onPress: () => void }

function GlyphButton({ icon, label, disabled = false, onPress }: GlyphProps) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={{ top: 5, bottom: 5 }}
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [styles.glyph, pressed && styles.pressed]}
    >
      <Icon name={icon} size={17} color={disabled ? look.line : look.inkSoft} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  step: { gap: 4, paddingVertical: 10, borderTopWidth: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  mark: {
    minWidth: 28,
    minHeight: 28,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 9,
  },
  title: { flex: 1, minWidth: 0 },
  toggle: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 5, paddingVertical: 6, borderRadius: 6 },
  glyph: { width: 34, height: 34, alignItems: 'center', justifyContent: 'center', borderRadius: 10 },
  pressed: { opacity: 0.6 },
})
