import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { mapAnswer } from '@/core/data/answer'
import { isoDay } from '@/core/days'
import { hasPath } from '@/core/paths'
import { addWater, removeWater } from '@/features/health/water-store'
import { Chip } from '@/ui/notebook/chip'
import { QuietButton } from '@/ui/notebook/quiet-button'
import { TextBox } from '@/ui/screen/text-box'
import { ChipRow } from '@/ui/screen-kit'
import { type Body, parseWeight, saveWeight } from './add-store'
import { Section } from './parts'
import type { AddSaves } from './use-add-saves'

type Props = { uid: string; today: string; body: Body; saves: AddSaves; onOpen: (href: string) => void }

/** Water, weight and a breath. On a hard day the breath comes first, and nobody is asked for their weight. */
export function BodySection({ uid, today, body, saves, onOpen }: Props) {
  const { glassMl, heavy } = body
  const [weighing, setWeighing] = useState(saves.weight !== '')

  const drink = (ml: number) => {
    const write = async (id: string, at: Date) =>
      mapAnswer(await addWater(uid, ml, id, at), (glass) => ({
        text: 'A glass of water, saved.',
        undo: () => removeWater(uid, glass.id, isoDay(at)),
      }))
    return saves.press('water', 'A glass of water', 'water', 'water_logs', write, {})
  }

  const breathe = hasPath('/health/breathe') && (
    <Chip icon="leaf-outline" label="Breathe" onPress={() => onOpen('/health/breathe')} />
  )
  return (
    <Section title="Body">
      <ChipRow>
        {heavy === true && breathe}
        {glassMl !== null && (
          <Chip
            once
            icon="water-outline"
            label="A glass of water"
            saving={saves.busy.includes('water')}
            onPress={() => drink(glassMl)}
          />
        )}
        {heavy === false && (
          <Chip
            icon="scale-outline"
            label="Weight"
            selected={weighing}
            onPress={() => {
              setWeighing(!weighing)
              saves.putAway()
            }}
          />
        )}
        {heavy !== true && breathe}
      </ChipRow>
      {weighing && <WeightBox uid={uid} today={today} saves={saves} />}
    </Section>
  )
}

/** It stays open once it is saved: without it, all that stands above would come down. */
function WeightBox({ uid, today, saves }: Omit<Props, 'body' | 'onOpen'>) {
  const text = saves.weight
  const save = async () => {
    const kg = parseWeight(text)
    if (kg === null) saves.fail('Type your weight in kilograms, like 72.5.')
    else if (await saves.save(`weight:${kg}`, 'Your weight', () => saveWeight(uid, today, kg)))
      saves.setWeight((now) => (now === text ? '' : now))
  }
  return (
    <View style={styles.row}>
      <TextBox
        aria-label="Your weight in kilograms"
        autoFocus
        value={text}
        onChangeText={saves.setWeight}
        maxLength={6}
        keyboardType="decimal-pad"
        onSubmitEditing={() => text.trim() && save()}
        submitBehavior="submit"
        placeholder="kg, like 72.5"
        style={styles.input}
      />
      <QuietButton once label="Save" saving={saves.busy.some((key) => key.startsWith('weight:'))} onPress={save} />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  input: { flex: 1 },
})
