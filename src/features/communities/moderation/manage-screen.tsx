import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { restrictionSentence } from '@/core/data/pause-words'
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { loadMyRestriction } from '@/features/safety/my-restriction'
import { can, useStaff } from '@/features/safety/my-staff'
import { SkeletonFeed } from '@/ui/motion/press'
import { PageHeader } from '@/ui/notebook-kit'
import { Page, PageBody } from '@/ui/page'
import { goBack, Segments } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { loadCommunity } from '../community-store'
import { LogTab } from './log-tab'
import { QueueTab } from './queue-tab'
import { SettingsTab } from './settings-tab'

const TABS = [
  { key: 'queue', label: 'Queue' },
  { key: 'settings', label: 'Settings' },
  { key: 'log', label: 'Log' },
] as const

/** The moderators' room of one community. */
export default function ManageScreen() {
  const uid = useUserId()
  const { slug = '' } = useParams<{ slug?: string }>()
  const load = useLoad(uid && slug && `community:${uid}:${slug}`, () => loadCommunity(slug, uid), [
    'communities',
    'community_members',
    'community_flairs',
  ])
  const pause = useLoad(uid && `restriction:${uid}`, async () => ({ found: await loadMyRestriction() })).data?.found
  const staff = useStaff()
  const [tab, setTab] = useState<(typeof TABS)[number]['key']>('queue')
  const page = load.data?.state === 'ready' ? load.data.value : null
  const home = () => goBack(slug ? `/community/${slug}` : '/communities')

  if (!page?.isMod || pause) {
    return (
      <Page
        header={<PageHeader title="Moderate" onBack={home} />}
        load={load}
        failed="Couldn't load this community"
        waiting={<SkeletonFeed count={3} />}
      >
        <EmptyState
          icon="lock-closed-outline"
          title="For moderators"
          subtitle={
            pause
              ? restrictionSentence(pause, pause.reason)
              : "Only this community's owners and moderators can open this page."
          }
        />
      </Page>
    )
  }
  const { community } = page
  const isStaff = staff.data?.state === 'ready' && can(staff.data.value, 'communities.manage')
  return (
    <Page
      bare
      header={
        <>
          <PageHeader eyebrow={community.name} title="Moderate" onBack={home} />
          <Segments tabs label="What" options={TABS} chosen={tab} onChoose={setTab} style={styles.tabs} />
        </>
      }
    >
      {tab === 'queue' && <QueueTab community={community} />}
      {tab === 'settings' && (
        <PageBody key="settings" load={load} keyboardShouldPersistTaps="handled">
          <SettingsTab uid={uid} community={community} tags={page.tags} isStaff={isStaff} />
        </PageBody>
      )}
      {tab === 'log' && <LogTab uid={uid} community={community} />}
    </Page>
  )
}

const styles = StyleSheet.create({ tabs: { marginHorizontal: 18, marginBottom: 12 } })
