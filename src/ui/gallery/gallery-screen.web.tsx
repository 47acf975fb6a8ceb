import { useRouter } from 'expo-router'
import { type ComponentType, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useThemeMode } from '@/core/look/theme'
import { useParams } from '@/core/use-params'
import { Chip, HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { Page, PageBody } from '@/ui/page'
import { ChatGallery } from './chat-gallery'
import EmojiGallery from './emoji-gallery'
import { ListGallery } from './list-gallery'
import MotionGallery from './motion-gallery'
import { NotebookGallery } from './notebook-gallery'
import { PageGallery } from './page-gallery'
import { ScreenGallery } from './screen-gallery'
import { StatesGallery } from './states-gallery'
import { ThemeGallery } from './theme-gallery'
import { WidgetsGallery } from './widgets-gallery'

const PARTS: Record<string, ComponentType> = {
  Notebook: NotebookGallery,
  Screen: ScreenGallery,
  Page: PageGallery,
  Theme: ThemeGallery,
  States: StatesGallery,
  Motion: MotionGallery,
  Emoji: EmojiGallery,
  List: ListGallery,
  Chat: ChatGallery,
  Widgets: WidgetsGallery,
}

/** Every piece of the kits in every state, for those who build with them: `/gallery?part=Theme`. */
export default function GalleryScreen() {
  const { isDark, setMode } = useThemeMode()
  const { part = 'Notebook' } = useParams<{ part?: string }>()
  const router = useRouter()
  return (
    <Page
      bare
      header={
        <>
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
          <View style={styles.parts}>
            {Object.keys(PARTS).map((name) => (
              <Chip
                key={name}
                small
                label={name}
                selected={name === part}
                onPress={() => router.setParams({ part: name })}
              />
            ))}
          </View>
        </>
      }
    >
      <Pieces key={part} part={part} />
    </Page>
  )
}

function Pieces({ part }: { part: string }) {
  const [refreshing, setRefreshing] = useState(false)
  const Part = (Object.hasOwn(PARTS, part) && PARTS[part]) || NotebookGallery
  if (Part === ListGallery || Part === ChatGallery) return <Part />
  const refresh = () => {
    setRefreshing(true)
    setTimeout(() => setRefreshing(false), 1500)
  }
  return (
    <PageBody refreshing={refreshing} onRefresh={refresh}>
      <Part />
    </PageBody>
  )
}

const styles = StyleSheet.create({
  parts: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, paddingHorizontal: 18, paddingBottom: 6 },
})
