import { useState } from 'react'
import { View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card } from '@/ui/notebook-kit'
import { RecyclingList } from '@/ui/recycling-list'

const ROWS = Array.from({ length: 2000 }, (_, place) => ({ id: `row-${place}`, text: `Row ${place + 1}` }))

/** A long list that can be pulled; it takes the whole screen. */
export function ListGallery() {
  const look = useNotebook()
  const [refreshing, setRefreshing] = useState(false)
  const refresh = () => {
    setRefreshing(true)
    setTimeout(() => setRefreshing(false), 1500)
  }
  return (
    <View style={{ flex: 1 }}>
      <RecyclingList
        data={ROWS}
        refreshing={refreshing}
        onRefresh={refresh}
        contentContainerStyle={{ paddingHorizontal: 18, paddingTop: 6 }}
        renderItem={({ item }) => (
          <Card>
            <Text style={face(look, 'regular', 15)}>{item.text}</Text>
          </Card>
        )}
      />
    </View>
  )
}
