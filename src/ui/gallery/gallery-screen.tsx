import { useLocalSearchParams, useRouter } from 'expo-router'
import { type ComponentType, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/notebook'
import { useThemeMode } from '@/core/theme'
import { Chip, HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { RefreshScroll } from '@/ui/refresh-scroll'
import { ListGallery } from './list-gallery'
import MotionGallery from './motion-gallery'
import { NotebookGallery } from './notebook-gallery'
import { ScreenGallery } from './screen-gallery'
import { StatesGallery } from './states-gallery'
import { ThemeGallery } from './theme-gallery'

const PARTS: Record<string, ComponentType> = {
  notebook: NotebookGallery,
  screen: ScreenGallery,
  theme: ThemeGallery,
  states: StatesGallery,
  motion: MotionGallery,
  list: ListGallery,
}

/** Every piece of the kits in every state, for those who build with them: `/gallery?part=theme`. */
export default function GalleryScreen() {
  const look = useNotebook()
  const { isDark, setMode } = useThemeMode()
  const { part = 'notebook' } = useLocalSearchParams<{ part?: string }>()
  const router = useRouter()
  return (
    <View style={[styles.screen, { backgroundColor: look.page }]}>
      <PageHeader
        title="Gallery"
        eyebrow="What every screen is drawn with"
        right={
          <HeaderAction
            icon={isDark ? 'sunny-outline' : 'moon-outline'}
            label={isDark ? 'Light' : 'Dark'}
            showLabel
            onPress={() => setMode(isDark ? 'light' : 'dark')}
          />
        }
      />
      <View>
        <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.parts}>
          {Object.keys(PARTS).map((name) => (
            <Chip
              key={name}
              label={name}
              selected={name === part}
              onPress={() => router.setParams({ part: name })}
              style={styles.part}
            />
          ))}
        </ScrollView>
      </View>
      <Pieces part={part} />
    </View>
  )
}

function Pieces({ part }: { part: string }) {
  const [refreshing, setRefreshing] = useState(false)
  const Part = PARTS[part] ?? NotebookGallery
  if (Part === ListGallery) return <Part />
  const refresh = () => {
    setRefreshing(true)
    setTimeout(() => setRefreshing(false), 1500)
  }
  return (
    <RefreshScroll key={part} refreshing={refreshing} onRefresh={refresh} contentContainerStyle={styles.pieces}>
      <Part />
    </RefreshScroll>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  parts: { gap: 8, paddingHorizontal: 18, paddingVertical: 4 },
  part: { textTransform: 'capitalize' } as object,
  pieces: { paddingHorizontal: 18, paddingTop: 6, paddingBottom: 40 },
})
