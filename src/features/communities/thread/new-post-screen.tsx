import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { loadMyRestriction } from '@/features/safety/my-restriction'
import { SkeletonFeed } from '@/ui/motion/press'
import { PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { loadCommunity } from '../community-store'
import { NewPostForm } from './new-post-form'

/** Writes a post into a community. */
export default function NewPostScreen() {
  const uid = useUserId()
  const { slug = '' } = useParams<{ slug?: string }>()
  const load = useLoad(
    uid && slug && `community:${uid}:${slug}`,
    () => loadCommunity(slug, uid),
    ['communities', 'community_members'],
    `community:${slug}`,
  )
  const pause = useLoad(uid && `restriction:${uid}`, async () => ({ found: await loadMyRestriction() }))
  const page = load.data?.state === 'ready' ? load.data.value : null

  if (page && (pause.data || pause.failed)) {
    return <NewPostForm key={page.community.id} uid={uid} page={page} pause={pause.data?.found ?? null} />
  }
  return (
    <Page
      header={<PageHeader title="New post" eyebrow="Community" onBack={() => goBack('/communities')} />}
      load={load}
      failed="Couldn't open this community"
      waiting={<SkeletonFeed count={2} />}
    >
      {page ? (
        <SkeletonFeed count={2} />
      ) : (
        <EmptyState
          icon="people-circle-outline"
          title="This community is not here"
          subtitle="It may have been closed, or the link is old."
        />
      )}
    </Page>
  )
}
