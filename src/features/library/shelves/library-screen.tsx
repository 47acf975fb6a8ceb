import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { HomeScreen } from './home-screen'
import { isNiche } from './shelf-rules'
import { ShelfScreen } from './shelf-screen'

/** Everything that a person watches, reads, listens to or plays, or one of the shelves where the link names it. */
export default function Library() {
  const uid = useUserId()
  const { shelf } = useParams<{ shelf?: string }>()
  if (isNiche(shelf)) return <ShelfScreen key={`${uid} ${shelf}`} uid={uid} niche={shelf} />
  return <HomeScreen key={uid} uid={uid} />
}
