import { StyleSheet, View } from 'react-native'
import { useKeptText } from '@/core/data/use-kept-text'
import { layeringNotes, usualOrder } from '@/features/skincare/layering-rules'
import { SourceLink } from '@/features/skincare/source-link'
import { Gliding } from '@/ui/motion-kit'
import { QuietButton } from '@/ui/notebook-kit'
import { LinkText, Note, Soft } from '@/ui/screen-kit'
import { layersOf } from './draft-rules'
import type { Editor } from './use-editor'
import type { Shelf } from './use-shelf'

type Props = { uid: string; editor: Editor; shelf: Shelf }

/** What a skincare routine's products say of each other, and their usual order. */
export function SkinOrder({ uid, editor, shelf }: Props) {
  const { steps, part } = editor.value
  const [kept, keep] = useKeptText(`wendlow:routine:dismissed:${uid}`)
  const isLinked = steps.some(({ productId }) => productId)
  if (!isLinked) return null
  if (!shelf.products) {
    return shelf.failed ? (
      <Soft text="Your products didn't load, so layering notes are hidden for now." style={styles.line} />
    ) : null
  }

  const closed = closedNotes(kept)
  const { layers, products } = layersOf(steps, shelf.products)
  // Until the phone has said which ones were closed, none flashes up.
  const notes =
    kept === undefined ? [] : layeringNotes(part, layers, products).filter(({ key }) => !closed.includes(key))

  const order = () => {
    const places = usualOrder(layers, products).map(({ id }) => id)
    editor.reorder([...steps].sort((a, b) => places.indexOf(a.id) - places.indexOf(b.id)))
  }

  return (
    <Gliding style={styles.block}>
      {notes.map(({ key, title, why, source }) => (
        <Note key={key} title={title} onDismiss={() => keep(JSON.stringify([...closed, key]))}>
          <Soft text={why} />
          <SourceLink source={source} />
        </Note>
      ))}
      {notes.length > 0 && (
        <Soft
          size={13}
          text="These notes come from public guidance and only appear for ingredients you ticked on your products. Wendlow doesn't give skin advice."
        />
      )}
      <View style={styles.order}>
        <QuietButton label="Put in the usual order" onPress={order} />
      </View>
      {editor.reordered === 'same' && <Soft text="They're already in the usual order." />}
      {Array.isArray(editor.reordered) && (
        <View style={styles.moved}>
          <Soft text="Moved into the usual order." style={styles.shrinks} />
          <LinkText label="Undo" onPress={editor.undoReorder} />
        </View>
      )}
    </Gliding>
  )
}

/** The notes that were put away for good, in any routine. */
function closedNotes(kept: string | null | undefined): string[] {
  try {
    const list: unknown = JSON.parse(kept ?? '[]')
    return Array.isArray(list) ? list.filter((key) => typeof key === 'string') : []
  } catch {
    return []
  }
}

const styles = StyleSheet.create({
  block: { gap: 10, marginBottom: 14 },
  line: { marginBottom: 14 },
  order: { alignItems: 'flex-start' },
  moved: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  shrinks: { flexShrink: 1 },
})
