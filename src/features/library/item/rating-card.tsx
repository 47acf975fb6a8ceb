import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { type LibraryItem, RATING_WORDS } from '../item-rules'
import { Stars } from '../stars'
import type { ItemPage } from './use-item'

export function RatingCard({ page, item }: { page: ItemPage; item: LibraryItem }) {
  const look = useNotebook()
  const word = item.rating && RATING_WORDS[item.rating]
  return (
    <Card>
      <CardHead title="How it was for you" />
      <View style={styles.content}>
        <Stars value={item.rating} size={30} gap={8} onChange={(rating) => void page.rate(rating)} />
        {word ? (
          <Text style={face(look, 'bold', 14.5, { lineHeight: 20 })}>{word}</Text>
        ) : (
          <Soft text="Tap a star. Only you will ever see it." size={14.5} />
        )}
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({ content: { gap: 10 } })
