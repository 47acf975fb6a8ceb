import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { within } from '@/core/cut-text'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { TodayFacts } from '@/core/places'
import { PressableScale } from '@/ui/motion/press'
import { TodayCard } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { ScrollRow } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { Cover } from '../cover'
import { loadUpNext } from '../up-next/up-next-store'

/** What one means to take up next, on a day without a strong mood. */
export function UpNextToday({ uid }: Pick<TodayFacts, 'uid'>) {
  const look = useNotebook()
  const load = useLoad(uid && `library-up-next:${uid}`, () => loadUpNext(uid), ['library_items'], 'library-up-next')
  const entries = load.data?.state === 'ready' ? load.data.value : []
  const [wasSeen, setSeen] = useState(false)
  if (entries.length > 0 && !wasSeen) setSeen(true)

  if (!load.data && load.failed && wasSeen) {
    return (
      <TodayCard title="Up next to watch or read">
        <LoadError compact title="Couldn't load Up next" onRetry={load.reload} />
      </TodayCard>
    )
  }
  if (entries.length === 0) return null
  return (
    <TodayCard title="Up next to watch or read" onPress={opening('/library')}>
      <ScrollRow atTop edge={12} gap={12}>
        {entries.map(({ id, title, niche, cover_url }, place) => (
          <PressableScale
            key={id}
            aria-label={`${place + 1}. ${title}`}
            onPress={opening(`/library/${id}`)}
            style={styles.entry}
          >
            <Cover url={cover_url} niche={niche} width={72} height={88} />
            <Text numberOfLines={2} style={face(look, 'medium', 12, { lineHeight: 16 })}>
              {place + 1}. {within(title)}
            </Text>
          </PressableScale>
        ))}
      </ScrollRow>
    </TodayCard>
  )
}

const styles = StyleSheet.create({ entry: { width: 72, gap: 4 } })
