import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { PressableScale } from '@/ui/motion/press'
import { Card } from '@/ui/notebook-kit'
import { SectionLabel, Soft } from '@/ui/screen-kit'
import { nicheLabel } from '../shelf-names'
import { ItemHead } from './item-head'
import { openThing } from './open-thing'
import type { SearchRow as Row } from './search-rules'

/** One row of what was found on all shelves. `onOpen` opens a thing's sheet. */
export function SearchRow({ row, onOpen }: { row: Row; onOpen: (id: string) => void }) {
  const look = useNotebook()
  if (row.kind === 'heading') return <SectionLabel text={row.text} />
  if (row.kind === 'match') {
    const { id, niche, creator } = row.item
    return (
      <PressableScale
        onPress={() => {
          tap()
          onOpen(id)
        }}
      >
        <Card style={styles.card}>
          <ItemHead item={row.item} line={[nicheLabel(niche), creator].filter(Boolean).join(' · ')} high={58} />
        </Card>
      </PressableScale>
    )
  }
  const { item_id, body, location } = row.line
  return (
    <PressableScale role="link" onPress={() => openThing(item_id)}>
      <Card style={styles.card}>
        <Text numberOfLines={3} style={face(look, 'regular', 15, { lineHeight: 21 })}>{`“${body}”`}</Text>
        <Soft size={13} text={[row.title, location].filter(Boolean).join(' · ')} />
      </Card>
    </PressableScale>
  )
}

const styles = StyleSheet.create({ card: { gap: 4, padding: 12, marginBottom: 10 } })
