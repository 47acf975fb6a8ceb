/*
 * Provides the parts from which the forms for new and stored products are built: the headed
 * question, the notice about a restored draft, and the cards for what the product is and for the
 * note. None of them keeps state. They draw from `value` and report a change as a small piece of
 * the form, which the owner merges and passes down again. This is how two screens with different
 * ways of saving can share them.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Gliding, rise } from '@/ui/motion-kit'
import { Card } from '@/ui/notebook-kit'
import { Chip, ChipRow, Field, LinkText, Soft } from '@/ui/screen-kit'
import { ACTIVES, CATEGORIES } from '../skin-words'
import type { ProductForm } from './form-rules'

/**
 * `onChange` gets just the fields that were touched. A card that sent the whole form would make
 * untouched fields look changed to the stored product's screen, which saves by field.
 */
export type FormProps = { value: ProductForm; onChange: (part: Partial<ProductForm>) => void }

/** A question of the form, under its name. */
export function Part({ label, children }: { label: string; children: ReactNode }) {
  // The hook is called inside the style, so it has to stay in a place that runs on each render,
  // outside any condition.
  return (
    <Gliding style={styles.part}>
      <Text role="heading" aria-level={3} style={kicker(useNotebook())}>
        {label}
      </Text>
      {children}
    </Gliding>
  )
}

/** The form begins with what was typed earlier. */
export const Restored = ({ onOver }: { onOver: () => void }) => (
  <View style={styles.restored}>
    <Soft text="Picked up where you left off." style={styles.shrinks} />
    <LinkText label="Start over" onPress={onOver} />
  </View>
)

/**
 * Sets `toTry` and leaves the other fields alone. An opening day typed before switching to "To
 * try" is still in the form after switching back; it is `wordsOf` that leaves it out when a wish
 * is stored.
 */
export const HaveIt = ({ value, onChange }: FormProps) => (
  <Gliding style={styles.part}>
    <ChipRow>
      <Chip label="I have it" selected={!value.toTry} onPress={() => onChange({ toTry: false })} />
      <Chip label="To try" selected={value.toTry} onPress={() => onChange({ toTry: true })} />
    </ChipRow>
    {value.toTry && <Soft text="It waits in your To try list, out of your routines, until you get it." />}
  </Gliding>
)

/** What the product is, and what is in it. */
export function WhatCard({ value, onChange, children }: FormProps & { children?: ReactNode }) {
  // The type is a single choice: tapping the chosen chip again sets it to '', which `wordsOf`
  // stores as "other". The actives are a list, copied on each tap and not changed in place: with a
  // and b ticked, tapping a leaves b, and tapping a again gives b, a.
  const { category, actives } = value
  // Filtering ACTIVES and not the ticked list keeps the hints in the order of the chips, whatever
  // the order of the taps. Ticked actives without a hint add nothing, and with no hints left the
  // line is not drawn.
  const hints = ACTIVES.filter(({ key, hint }) => hint && actives.includes(key))
  return (
    <Animated.View entering={rise(0)}>
      <Card style={styles.card}>
        {children}
        <Field
          label="Name"
          placeholder="What it's called"
          value={value.name}
          onChangeText={(name) => onChange({ name })}
          maxLength={80}
          style={styles.field}
        />
        <Field
          label="Brand"
          placeholder="Optional"
          value={value.brand}
          onChangeText={(brand) => onChange({ brand })}
          maxLength={60}
          style={styles.field}
        />
        <Part label="Type">
          <ChipRow>
            {CATEGORIES.map(({ key, label }) => (
              <Chip
                small
                key={key}
                label={label}
                selected={key === category}
                onPress={() => onChange({ category: key === category ? '' : key })}
              />
            ))}
          </ChipRow>
        </Part>
        <Part label="What's in it">
          <ChipRow>
            {ACTIVES.map(({ key, label }) => (
              <Chip
                small
                key={key}
                label={label}
                selected={actives.includes(key)}
                onPress={() =>
                  onChange({
                    actives: actives.includes(key) ? actives.filter((other) => other !== key) : [...actives, key],
                  })
                }
              />
            ))}
          </ChipRow>
          {hints.length > 0 && (
            <Soft size={13} text={hints.map(({ label, hint }) => `${label}: ${hint}`).join(' · ')} />
          )}
          <Soft
            size={13}
            text="Tick what the label lists. This is only used for gentle notes in your routines and for your avoid list."
          />
        </Part>
        <Field
          label="Ingredients, as printed"
          hint="Optional. Paste or type the list from the box."
          value={value.ingredients}
          onChangeText={(ingredients) => onChange({ ingredients })}
          multiline
          maxLength={4000}
          style={styles.field}
        />
      </Card>
    </Animated.View>
  )
}

/**
 * The number given to `rise` follows the order down the page: 0 for what the product is, 1 for the
 * jar, 2 for the test spot and 3 for this note.
 */
export const NoteCard = ({ value, onChange }: FormProps) => (
  <Animated.View entering={rise(3)}>
    <Card>
      <Field
        label="Note"
        value={value.note}
        onChangeText={(note) => onChange({ note })}
        multiline
        maxLength={500}
        style={styles.field}
      />
    </Card>
  </Animated.View>
)

/**
 * The card's gap sets the space between its rows, so fields have their bottom margin set to 0;
 * otherwise it would add to the gap.
 */
const styles = StyleSheet.create({
  card: { gap: 18 },
  part: { gap: 9 },
  field: { marginBottom: 0 },
  restored: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10, marginBottom: 14 },
  shrinks: { flexShrink: 1 },
})
