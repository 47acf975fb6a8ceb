/*
 * Loads one day photo by the route's id for the signed-in user and hands it to the body that shows
 * and edits it. The loaded answer is the source of what is drawn, and edits from the body are
 * merged back into it through `change`. A photo that is being deleted is held in local state and
 * takes precedence over the loaded one.
 */
import { useState } from 'react'
import { useWindowDimensions } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { isId } from '@/core/ids'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { Skeleton } from '@/ui/motion/press'
import { Card, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { type DayPhotoRow, getDayPhoto } from '../photos/day-photos-store'
import { dayName } from '../photos/photo-rules'
import { MemoryBody } from './memory-body'

/** One photo of a day, large, with what its owner says about it. */
export default function MemoryScreen() {
  const { id = '' } = useParams<{ id?: string }>()
  const uid = useUserId()
  // The key holds user and photo, so React mounts a fresh `Memory` when either changes. Without
  // it, a `leaving` photo could stay on screen in place of the next one.
  return <Memory key={`${uid} ${id}`} uid={uid} id={id} />
}

const WIDEST = 520

function Memory({ uid, id }: { uid: string; id: string }) {
  const look = useNotebook()
  // A window 390 wide gives 354, one 800 wide stops at 520.
  const side = Math.min(useWindowDimensions().width - 36, WIDEST)
  // A malformed id and a row that isn't found both end as ready with null, so they show the card
  // below and not the failure text.
  const load = useLoad(
    uid ? `day-photo:${uid}:${id}` : null,
    // A link that was cut names no photo.
    async () => (isId(id) ? getDayPhoto(uid, id) : ({ state: 'ready', value: null } as const)),
    ['day_photos'],
  )
  // Until the screen has closed, a photo that was deleted stands there still.
  const [leaving, setLeaving] = useState<DayPhotoRow | null>(null)
  const photo = leaving ?? (load.data?.state === 'ready' ? load.data.value : null)
  // Merges only into a photo that is loaded: any other answer is handed back as it was, so an edit
  // can't make up a row from a few columns.
  const change = (part: Partial<DayPhotoRow>) =>
    load.change((now) => (now.state === 'ready' && now.value ? { ...now, value: { ...now.value, ...part } } : now))
  return (
    <Page
      header={<PageHeader title="Photo" eyebrow={photo ? dayName(photo.local_date, true) : undefined} />}
      load={load}
      failed="Couldn't load this photo"
      waiting={<Skeleton height={side} radius={18} />}
    >
      {() =>
        photo ? (
          <MemoryBody uid={uid} photo={photo} side={side} onChanged={change} onLeaving={setLeaving} />
        ) : (
          <Card>
            <Text style={face(look, 'regular', 15, { lineHeight: 21 })}>This photo is no longer here.</Text>
          </Card>
        )
      }
    </Page>
  )
}
