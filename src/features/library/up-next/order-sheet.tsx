import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton } from '@/ui/notebook-kit'
import { SheetTitle, Soft, StepButton, useAction } from '@/ui/screen-kit'
import type { LibraryItem } from '../item-rules'
import { clearMoment } from '../moments-store'
import { UpNextLine } from './up-next-line'
import { moved, reordered } from './up-next-rules'
import { changeUpNext, upNextWords } from './up-next-store'

type Props = {
  uid: string
  /** What is in Up next by now, in its order. */
  entries: LibraryItem[]
  visible: boolean
  onClose: () => void
  onSaved: (ids: string[]) => void
}

export function OrderSheet({ uid, entries, visible, onClose, onSaved }: Props) {
  const today = useToday()
  const action = useAction({ shown: visible })
  /** What the list was and is to be, while it is being changed. */
  const [order, setOrder] = useState<{ seen: string[]; wanted: string[] } | null>(null)
  const stored = entries.map(({ id }) => id)
  const { seen, wanted } = order ?? { seen: stored, wanted: stored }
  const rows = wanted.flatMap((id) => entries.find((entry) => entry.id === id) ?? [])

  const want = (next: string[]) => {
    action.say(null)
    setOrder({ seen, wanted: next })
  }
  const close = () => {
    action.say(null)
    // What is being saved is there again if that fails.
    if (action.busy === null) setOrder(null)
    onClose()
  }
  const save = () =>
    action.run(
      'save',
      async () => {
        const saved = await changeUpNext(uid, (now) => reordered(wanted, { seen, stored: now }))
        if (saved.state !== 'ready') return saved
        for (const itemId of seen) {
          if (!saved.value.includes(itemId)) void clearMoment(uid, { itemId, kind: 'up_next', today })
        }
        onSaved(saved.value)
        return saved
      },
      { failed: upNextWords, after: () => setOrder(null), close },
    )

  return (
    <Sheet
      visible={visible}
      onClose={close}
      error={action.error}
      foot={
        <PrintedButton
          label="Save the order"
          loading={action.busy !== null}
          disabled={wanted.join() === seen.join()}
          onPress={save}
        />
      }
    >
      <View style={styles.head}>
        <SheetTitle text="Up next" />
        <Soft text="Five at most, in the order you want them." />
      </View>
      {rows.map((item, at) => (
        <UpNextLine key={item.id} place={at + 1} item={item}>
          <StepButton
            icon="chevron-up"
            label={`Move ${item.title} up`}
            disabled={at === 0}
            onPress={() => want(moved(wanted, item.id, -1))}
          />
          <StepButton
            icon="chevron-down"
            label={`Move ${item.title} down`}
            disabled={at === rows.length - 1}
            onPress={() => want(moved(wanted, item.id, 1))}
          />
          <StepButton
            icon="close"
            label={`Send ${item.title} back to its shelf`}
            onPress={() => want(wanted.filter((id) => id !== item.id))}
          />
        </UpNextLine>
      ))}
      {wanted.length < seen.length && (
        <Soft text="The ones you take out go back to their shelves, nothing else changes." style={styles.note} />
      )}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  head: { gap: 4, marginBottom: 8 },
  note: { marginTop: 8 },
})
