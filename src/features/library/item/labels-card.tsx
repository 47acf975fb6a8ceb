import { StyleSheet, View } from 'react-native'
import { Card, CardHead, Chip } from '@/ui/notebook-kit'
import { ChipRow, Soft } from '@/ui/screen-kit'
import { itemDraftKey } from '../draft-keys'
import { type LibraryItem, MAX_LABELS } from '../item-rules'
import { hasTag, withoutTag, withTag } from '../tag-rules'
import { TagField } from './tag-field'
import type { ItemPage } from './use-item'

export function LabelsCard({ page, item }: { page: ItemPage; item: LibraryItem }) {
  const { labels } = item
  const add = async (label: string) =>
    hasTag(labels, label) ||
    page.changeList('labels', (stored) => withTag(stored, label, MAX_LABELS), {
      otherwise: 'Could not save the label. Try again.',
      done: (stored) => hasTag(stored, label),
    })
  const remove = (label: string) =>
    void page.changeList('labels', (stored) => withoutTag(stored, label), {
      otherwise: 'Could not remove the label. Try again.',
    })

  return (
    <Card>
      <CardHead title="Your labels" />
      <View style={styles.content}>
        {labels.length > 0 ? (
          <ChipRow>
            {labels.map((label) => (
              <Chip key={label} label={label} removes spoken={`Remove ${label}`} onPress={() => remove(label)} />
            ))}
          </ChipRow>
        ) : (
          <Soft text="No labels yet. Anything you want: rewatch, made me cry, stalled." />
        )}
        {labels.length < MAX_LABELS && (
          <TagField
            placeholder="Add a label"
            label="Add this label"
            draft={itemDraftKey(page.uid, item.id, 'label')}
            onAdd={add}
          />
        )}
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({ content: { gap: 12 } })
