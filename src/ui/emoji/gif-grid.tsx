/*
 * Draws a search field over a grid of pictures from KLIPY and turns a pressed picture into the
 * media value that onPick receives. KlipyGrid holds the query and hands it to useGifSearch. What
 * that hook returns decides whether Results or Instead is drawn, and its paging state drives the
 * footer below the cells. Results measures its width before it lays anything out, and a Cell shows
 * an item's preview but passes on its send picture.
 */
import { FlashList } from '@shopify/flash-list'
import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useReducedMotion } from 'react-native-reanimated'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { tap } from '@/ui/haptics'
import { QuietButton } from '@/ui/notebook/quiet-button'
import { Pressable } from '@/ui/pressable'
import { SearchField } from '@/ui/screen/search-field'
import { LoadError } from '@/ui/states'
import type { KlipyItem, KlipyKind } from './klipy'
import { MovingPicture } from './moving-picture'
import type { RichMedia } from './rich-media'
import { useGifSearch } from './use-gif-search'

const GAP = 6
const SIDE = 12
const TALLEST = 180

type Props = { kind: KlipyKind; onPick: (media: RichMedia) => void; height?: number }

/** The provider's GIFs or stickers: what is popular, or what is searched for. */
export function KlipyGrid({ kind, onPick, height = 320 }: Props) {
  const [query, setQuery] = useState('')
  const search = useGifSearch(kind, query)
  const what = kind === 'gifs' ? 'GIFs' : 'stickers'
  return (
    <View style={{ height }}>
      <SearchField value={query} onChangeText={setQuery} placeholder="Search KLIPY" style={styles.search} />
      {search.items?.length ? (
        <Results kind={kind} items={search.items} onPick={onPick} footer={<Footer what={what} search={search} />} />
      ) : (
        <View style={styles.instead}>
          <Instead what={what} search={search} />
        </View>
      )}
    </View>
  )
}

type Search = ReturnType<typeof useGifSearch>

function Instead({ what, search }: { what: string; search: Search }) {
  const palette = useTheme()
  // A list that gets here is empty, as KlipyGrid draws Results for any other: the search was
  // answered and found nothing. Without a list it has either failed or is still awaited, which the
  // two lines below tell apart.
  if (search.items) {
    return (
      <Text aria-live="polite" style={[styles.nothing, { color: palette.inkMid }]}>
        Nothing found. Try another word.
      </Text>
    )
  }
  if (search.failed) return <LoadError compact title={`Couldn't load ${what}`} onRetry={search.retry} />
  return <ActivityIndicator color={palette.inkMid} />
}

/**
 * The next page is fetched on a press of the button, since the list has no handler for reaching
 * its end. A retry here calls loadMore again and the items already loaded stay on show, whereas
 * Instead uses search.retry when there is no list. The credit is drawn in every state.
 */
function Footer({ what, search: { more, hasNext, loadMore } }: { what: string; search: Search }) {
  const palette = useTheme()
  return (
    <View style={styles.footer}>
      {more === 'loading' && <ActivityIndicator color={palette.inkMid} />}
      {more === 'failed' && <LoadError compact title={`Couldn't load more ${what}`} onRetry={loadMore} />}
      {more === 'idle' && hasNext && <QuietButton label="More" onPress={loadMore} />}
      <Text style={[styles.credit, { color: palette.inkFaint }]}>Powered by KLIPY</Text>
    </View>
  )
}

type ResultsProps = Pick<Props, 'kind' | 'onPick'> & { items: KlipyItem[]; footer: React.ReactElement }

function Results({ kind, items, onPick, footer }: ResultsProps) {
  // The list waits for the first layout: at a width of 0 a GIF's cell would come out at -15.
  const [width, setWidth] = useState(0)
  const columns = kind === 'gifs' ? 2 : 4
  // A width of 390 gives two GIFs (390 - 24 - 6) / 2 = 180 each and four stickers (390 - 24 - 18)
  // / 4 = 87 each. A cell carries half a gap as margin on each side, so the list's padding is SIDE
  // less that half, and the outer cells still stand 12 from the edge.
  const cell = (width - 2 * SIDE - (columns - 1) * GAP) / columns
  return (
    <View style={styles.results} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      {width > 0 && (
        <FlashList
          data={items}
          numColumns={columns}
          masonry={kind === 'gifs'}
          // The provider may give an item on two pages.
          keyExtractor={({ slug }, place) => `${place}-${slug}`}
          renderItem={({ item }) => <Cell kind={kind} item={item} width={cell} onPick={onPick} />}
          ListFooterComponent={footer}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={{ paddingHorizontal: SIDE - GAP / 2 }}
        />
      )}
    </View>
  )
}

type CellProps = Pick<Props, 'kind' | 'onPick'> & { item: KlipyItem; width: number }

function Cell({ kind, item: { slug, title, preview, send }, width, onPick }: CellProps) {
  const palette = useTheme()
  const still = useReducedMotion()
  const isGif = kind === 'gifs'
  // A GIF keeps its proportions up to TALLEST. In a cell 180 wide, a preview of 200 by 100 becomes
  // 90 high, while one of 100 by 200 would be 360, is held at 180 and is cropped by the "cover"
  // fit. Stickers get a square and are fitted whole. The reader in klipy.ts puts 200 for a missing
  // or zero width, so this doesn't divide by 0.
  const height = isGif ? Math.min(TALLEST, (width * Math.max(1, preview.height)) / preview.width) : width
  const press = () => {
    tap()
    // The spread brings the url, width and height of the picture to be posted, so the sizes match
    // that picture and not the preview in the grid.
    onPick({ kind: isGif ? 'gif' : 'sticker', provider: 'klipy', slug, ...send })
  }
  return (
    <Pressable
      role="button"
      aria-label={title || (isGif ? 'GIF' : 'Sticker')}
      onPress={press}
      style={({ pressed }) => [
        styles.cell,
        { width, height, opacity: pressed ? 0.75 : 1 },
        isGif && { backgroundColor: palette.cardSunken },
      ]}
    >
      <MovingPicture
        source={{ uri: preview.url }}
        width={width}
        height={height}
        fit={isGif ? 'cover' : 'contain'}
        playing={!still}
      />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  search: { marginTop: 6, marginHorizontal: SIDE, marginBottom: 8 },
  instead: { flex: 1, paddingHorizontal: 18, paddingVertical: 24 },
  nothing: { fontSize: 13.5, lineHeight: 19, textAlign: 'center' },
  results: { flex: 1 },
  cell: { margin: GAP / 2, borderRadius: 10, overflow: 'hidden' },
  footer: { alignItems: 'center', gap: 10, paddingVertical: 12 },
  credit: { fontSize: 11.5, fontWeight: '600' },
})
