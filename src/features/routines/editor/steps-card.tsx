import { useState } from 'react'
import { type ScrollView, StyleSheet, View } from 'react-native'
import type { AnimatedRef } from 'react-native-reanimated'
import Sortable from 'react-native-sortables'
import { useNotebook } from '@/core/look/notebook'
import { bump, select } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { LinkText, Soft } from '@/ui/screen-kit'
import type { HabitChoice } from '../routines-store'
import { moved, withPicks } from './draft-rules'
import { Part } from './part'
import { StepLibrary } from './step-library'
import { StepRow } from './step-row'
import type { Editor } from './use-editor'
import type { Shelf } from './use-shelf'

/** A handle held for so long picks its row up. */
const LIFT_AFTER_MS = 220

type Props = {
  editor: Editor
  habits: HabitChoice[] | null
  shelf: Shelf | null
  /** The page, which scrolls while a step is dragged to its edge. */
  page: AnimatedRef<ScrollView>
}

/** The routine's steps, to write, order and remove. */
export function StepsCard({ editor, habits, shelf, page }: Props) {
  const look = useNotebook()
  const { steps, kind, part } = editor.value
  const [open, setOpen] = useState<string[]>([])
  const [library, setLibrary] = useState(false)
  const [focus, setFocus] = useState({ id: '', times: 0 })
  const { removed } = editor

  const typeOwn = () => {
    setLibrary(false)
    const last = steps.at(-1)
    const id = last && !last.title.trim() ? last.id : editor.addStep()
    setFocus({ id, times: focus.times + 1 })
  }

  return (
    <Card>
      <Part label="Steps">
        <Sortable.Grid
          columns={1}
          data={steps}
          keyExtractor={({ id }) => id}
          customHandle
          sortEnabled={steps.length > 1}
          dragActivationDelay={LIFT_AFTER_MS}
          activeItemScale={1.02}
          inactiveItemOpacity={1}
          overDrag="vertical"
          scrollableRef={page}
          onDragStart={bump}
          onOrderChange={select}
          onDragEnd={({ data, fromIndex, toIndex }) => fromIndex !== toIndex && editor.setSteps(data)}
          renderItem={({ item: step, index: place }) => (
            <StepRow
              step={step}
              place={place}
              count={steps.length}
              open={open.includes(step.id)}
              habits={habits}
              shelf={shelf}
              focusAsk={focus.id === step.id ? focus.times : 0}
              handle={
                <Sortable.Handle>
                  <View aria-hidden style={styles.handle}>
                    <Icon name="reorder-two-outline" size={20} color={look.inkFaint} />
                  </View>
                </Sortable.Handle>
              }
              onChange={(changes) =>
                editor.setSteps(steps.map((one) => (one.id === step.id ? { ...one, ...changes } : one)))
              }
              onMove={(to) => editor.setSteps(moved(steps, place, to))}
              onRemove={() => editor.removeStep(step.id)}
              onToggle={() =>
                setOpen(open.includes(step.id) ? open.filter((id) => id !== step.id) : [...open, step.id])
              }
            />
          )}
        />
        {removed && (
          <View style={styles.removed}>
            <Soft text={`Removed ${removed.step.title.trim() || 'a step'}.`} style={styles.shrinks} />
            <LinkText label="Undo" onPress={editor.undoRemove} />
          </View>
        )}
        <View style={styles.buttons}>
          <QuietButton label="Add a step" onPress={editor.addStep} style={styles.button} />
          <QuietButton label="Add steps" icon="add" onPress={() => setLibrary(true)} style={styles.button} />
        </View>
      </Part>
      <StepLibrary
        visible={library}
        onClose={() => setLibrary(false)}
        kind={kind === 'skincare' ? kind : part}
        onOwn={typeOwn}
        onAdd={(picks) => {
          setLibrary(false)
          editor.change(withPicks(editor.value, picks))
        }}
      />
    </Card>
  )
}

const styles = StyleSheet.create({
  handle: { width: 26, height: 40, alignItems: 'center', justifyContent: 'center', marginLeft: -6 },
  removed: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  shrinks: { flexShrink: 1 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginTop: 4 },
  button: { flexGrow: 1 },
})
