import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { onlyDigits } from '@/core/numbers'
import { success, tap } from '@/ui/haptics'
import { appear, Gliding } from '@/ui/motion-kit'
import { Card, CardHead, ProgressBar } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { LinkText, Soft, StepButton, TextBox } from '@/ui/screen-kit'
import type { LibraryItem } from '../item-rules'
import { progressUnit } from '../shelf-names'
import type { ItemPage } from './use-item'
import type { useMoves } from './use-moves'
import { useProgress } from './use-progress'

type Props = { page: ItemPage; item: LibraryItem; moves: ReturnType<typeof useMoves> }
type Unit = NonNullable<ReturnType<typeof progressUnit>>

const capital = (word: string) => word.charAt(0).toUpperCase() + word.slice(1)

/** How far in somebody is, on shelves whose things have pages, episodes or the like. */
export function ProgressCard(props: Props) {
  const { status, progress, progress_total, niche } = props.item
  const unit = progressUnit(niche)
  const isCounted = status === 'doing' || (progress ?? 0) > 0 || progress_total !== null
  return unit && isCounted ? <Counter {...props} unit={unit} /> : null
}

function Counter({ page, item, moves, unit }: Props & { unit: Unit }) {
  const look = useNotebook()
  const progress = useProgress(page, item)
  /** Each opening is one of its own: what an earlier one has saved doesn't close it. */
  const [editor, setEditor] = useState<{ of: 'progress' | 'total' } | null>(null)
  const editing = editor?.of ?? null
  const close = () => setEditor((now) => (now === editor ? null : now))
  const total = item.progress_total
  const ofAll = total === null ? 'No total yet' : `of ${total} ${unit.many}`
  const isLast = total !== null && progress.value >= total && item.status === 'doing'

  const saveTotal = async (typed: number | null) => {
    if (typed === 0) return page.refuse('The total has to be a whole number above zero.')
    return page.change({ progress_total: typed }, 'Could not save the total. Try again.')
  }

  return (
    <Card>
      <CardHead title="How far in" />
      <View style={styles.counter}>
        <StepButton
          icon="remove"
          label={`One ${unit.one} back`}
          disabled={progress.value === 0}
          onPress={() => progress.step(-1)}
        />
        <Pressable
          role="button"
          aria-label={`${capital(unit.one)} ${progress.value} ${ofAll}, change it`}
          onPress={() => {
            tap()
            setEditor(editing === 'progress' ? null : { of: 'progress' })
          }}
          style={({ pressed }) => [styles.number, pressed && styles.pressed]}
        >
          <Text style={face(look, 'bold', 19, { ...styles.digits, lineHeight: 25 })}>
            {`${capital(unit.one)} ${progress.value}`}
          </Text>
          <Soft text={ofAll} size={13} />
        </Pressable>
        <StepButton icon="add" label={`One ${unit.one} on`} onPress={() => progress.step(1)} />
      </View>
      {total !== null && <ProgressBar pct={(progress.value / total) * 100} />}
      {isLast && (
        <Gliding entering={appear()} style={styles.link}>
          <LinkText
            icon="checkmark-circle-outline"
            label={`That was the last ${unit.one}. Mark it finished`}
            disabled={moves.busy}
            onPress={() => void moves.move('done')}
          />
        </Gliding>
      )}
      {editing === 'progress' && (
        <NumberEditor
          placeholder={`Which ${unit.one} are you on?`}
          initial={progress.value}
          onSave={(typed) => progress.save(typed ?? 0)}
          onDone={close}
        />
      )}
      {editing === 'total' ? (
        <NumberEditor placeholder={`How many ${unit.many} in all`} initial={total} onSave={saveTotal} onDone={close} />
      ) : (
        <Gliding style={styles.link}>
          <LinkText
            label={total === null ? `Set how many ${unit.many}` : 'Change the total'}
            onPress={() => setEditor({ of: 'total' })}
          />
        </Gliding>
      )}
    </Card>
  )
}

type EditorProps = {
  placeholder: string
  initial: number | null
  /** Null for an empty field. */
  onSave: (typed: number | null) => Promise<boolean> | boolean
  onDone: () => void
}

/** Takes a number, and stays until it is saved. */
function NumberEditor({ placeholder, initial, onSave, onDone }: EditorProps) {
  const [text, setText] = useState(initial ? String(initial) : '')
  const [busy, setBusy] = useState(false)
  const save = async () => {
    if (busy) return
    setBusy(true)
    if (await onSave(text === '' ? null : Number(text))) {
      success()
      onDone()
    }
    setBusy(false)
  }
  return (
    <Gliding entering={appear()} style={styles.editor}>
      <TextBox
        autoFocus
        selectTextOnFocus
        editable={!busy}
        placeholder={placeholder}
        value={text}
        onChangeText={(typed) => setText(onlyDigits(typed).slice(0, 5))}
        keyboardType="number-pad"
        returnKeyType="done"
        onSubmitEditing={save}
        style={styles.box}
      />
      <StepButton icon="checkmark" label="Save" disabled={busy} onPress={save} />
    </Gliding>
  )
}

const styles = StyleSheet.create({
  counter: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 12 },
  number: { flex: 1, minHeight: 48, alignItems: 'center', justifyContent: 'center', borderRadius: 12 },
  digits: { fontVariant: ['tabular-nums'] },
  pressed: { opacity: 0.6 },
  link: { marginTop: 14 },
  editor: { flexDirection: 'row', alignItems: 'center', gap: 10, marginTop: 12 },
  box: { flex: 1 },
})
