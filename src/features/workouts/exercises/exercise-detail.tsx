/*
 * Draws how one exercise is done, with a way back or an add button where the caller passes
 * handlers for them. Title, photo, muscles and equipment come straight from the props, so they
 * stand there at once. The numbered steps have a state of their own in `Steps`, which begins with
 * bundled ones if there are any and otherwise asks `loadSteps`. `Steps` is keyed by the exercise's
 * id, so another exercise begins with fresh state.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { SheetBody } from '@/ui/motion-kit'
import { PrintedButton } from '@/ui/notebook-kit'
import { LinkText, SectionLabel, SheetTitle, Soft } from '@/ui/screen-kit'
import { ExercisePhoto } from './exercise-photo'
import { MuscleTags } from './muscle-tags'
import { bundledSteps, hasOwnSteps, loadSteps } from './steps'
import { useUntilThere } from './use-until-there'
import { type DbExercise, EQUIPMENT_WORD, LEVEL_WORD } from './words'

const creditFor = (what: string) => `${what}: Free Exercise DB (yuhonas), public domain.`

export type DetailProps = {
  /** As it is logged. */
  name: string
  x: DbExercise
  bodyweight: boolean
  /** Where the exercise can be chosen. */
  onAdd?: () => void
  /** Where it was opened from a list. */
  onBack?: () => void
}

/** How an exercise is done: a sheet's content. */
export function ExerciseDetail({ name, x, bodyweight, onAdd, onBack }: DetailProps) {
  // The caller's `bodyweight` wins over the data: with it set, an exercise whose data names a
  // barbell is still worded as `EQUIPMENT_WORD.none`.
  const equipment = bodyweight ? EQUIPMENT_WORD.none : EQUIPMENT_WORD[x.equipment]
  return (
    <>
      {onBack && (
        <View style={styles.back}>
          <LinkText label="All exercises" spoken="Back to the list" icon="chevron-back" tone="quiet" onPress={onBack} />
        </View>
      )}
      <SheetBody
        foot={onAdd && <PrintedButton label="Add to workout" icon="add" onPress={onAdd} />}
        style={styles.body}
      >
        <SheetTitle text={name} />
        <ExercisePhoto
          id={x.id}
          width="100%"
          height={230}
          radius={16}
          label={`${name}, start and end of the movement`}
        />
        <MuscleTags x={x} max={6} />
        <Soft text={`${equipment}, ${LEVEL_WORD[x.level]}`} />
        <View>
          <SectionLabel text="How to do it" />
          <Steps key={x.id} id={x.id} />
        </View>
        <Soft size={13} text={creditFor(hasOwnSteps(x.id) ? 'Exercise pictures' : 'Exercise pictures and steps')} />
      </SheetBody>
    </>
  )
}

function Steps({ id }: { id: string }) {
  const look = useNotebook()
  // One value holds all three states, so a spinner and steps can't show together. The initialiser
  // runs on mount alone; a changed `id` without a new key would keep the old steps.
  const [steps, setSteps] = useState<string[] | 'loading' | 'none'>(() => bundledSteps(id) ?? 'loading')
  // Runs after mount even when bundled steps are showing, and its answer takes their place. A null
  // answer becomes 'none'.
  const load = async () => setSteps((await loadSteps(id)) ?? 'none')
  const first = useEffectEvent(load)
  // `load` is a new function on each render, so as a dependency it would start the loading over
  // and over; the effect event keeps the list empty. `void` drops the promise, since an effect may
  // return only a cleanup function.
  useEffect(() => void first(), [])
  useUntilThere(steps === 'none', load)

  if (steps === 'loading') return <ActivityIndicator aria-label="Loading" color={look.inkSoft} style={styles.loading} />
  if (steps === 'none') return <Soft text="The steps load when you are online." />
  return (
    <View role="list" style={styles.steps}>
      {steps.map((step, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they keep their places, and two may say the same
        <View key={place} role="listitem" style={styles.step}>
          <Text style={face(look, 'bold', 15, { ...styles.number, color: look.amberText })}>{place + 1}</Text>
          <Text style={face(look, 'regular', 15, styles.words)}>{step}</Text>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  back: { paddingHorizontal: 20, paddingTop: 4, paddingBottom: 12 },
  body: { gap: 14 },
  loading: { alignSelf: 'flex-start', marginVertical: 8 },
  steps: { gap: 10 },
  step: { flexDirection: 'row', gap: 10 },
  number: { minWidth: 16, lineHeight: 22 },
  words: { flex: 1, lineHeight: 22 },
})
