import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { can, useStaff } from '@/features/safety/my-staff'
import { ListPage } from '@/ui/list-page'
import { SkeletonFeed } from '@/ui/motion/press'
import { Chip, HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { ChipRow, go, SectionLabel, Soft } from '@/ui/screen-kit'
import { CaughtUp } from '@/ui/theme-kit'
import type { Community } from '../types'
import { CommunityRow } from './community-row'
import { CreateSheet } from './create-sheet'
import { groupsOf, type Kind } from './list-rules'
import { type ListPage as Loaded, loadListPage } from './list-store'

const KINDS: { key: Kind; label: string }[] = [
  { key: 'all', label: 'All' },
  { key: 'topic', label: 'Topic' },
  { key: 'support', label: 'Peer support' },
]

/** Every community: the person's own, a few that may suit them, and all. */
export default function Communities() {
  const uid = useUserId()
  const shown = useRef<Loaded | null>(null)
  const load = useLoad(
    uid && `communities:${uid}`,
    () => loadListPage(uid, () => shown.current),
    ['communities', 'community_members', 'community_prefs'],
    'communities',
  )
  const staff = useStaff()
  const [kind, setKind] = useState<Kind>('all')
  const [creating, setCreating] = useState(false)
  const page = load.data?.state === 'ready' ? load.data.value : null
  useEffect(() => {
    shown.current = page
  }, [page])
  const groups = page && groupsOf({ ...page, kind })
  // Its chip is gone, as after "I'm under 16".
  if (groups?.hidesSupport && kind === 'support') setKind('all')
  const mayCreate = page !== null && staff.data?.state === 'ready' && can(staff.data.value, 'communities.manage')

  const row = (community: Community, isAmongAll = false) => (
    <CommunityRow
      key={community.id}
      community={community}
      isActive={!!page?.list.active.has(community.id)}
      isUnread={!isAmongAll && !!page?.list.unread.has(community.id)}
      isJoined={!!page?.list.mine.has(community.id)}
    />
  )

  return (
    <>
      <ListPage
        header={
          <PageHeader
            eyebrow="Open to everyone"
            title="Communities"
            right={mayCreate && <HeaderAction icon="add" label="New community" onPress={() => setCreating(true)} />}
          />
        }
        load={load}
        failed="Couldn't load communities"
        failedAgain="Couldn't refresh communities"
        waiting={<SkeletonFeed count={3} />}
        above={
          <>
            <Soft text="Topic spaces and peer support. Every list ends." style={styles.intro} />
            {groups && (
              <>
                {groups.yours.length > 0 && <SectionLabel text="Yours" />}
                {groups.yours.map((community) => row(community))}
                {groups.suggested.length > 0 && (
                  <View>
                    <SectionLabel text="Suggested for you" />
                    {groups.isFromLibrary && (
                      <Soft size={13} text="From the niches in your own library" style={styles.line} />
                    )}
                  </View>
                )}
                {groups.suggested.map((community) => row(community))}
                <SectionLabel text="All communities" />
                <ChipRow style={styles.kinds}>
                  {KINDS.filter(({ key }) => key !== 'support' || !groups.hidesSupport).map(({ key, label }) => (
                    <Chip key={key} label={label} selected={key === kind} onPress={() => setKind(key)} />
                  ))}
                </ChipRow>
              </>
            )}
          </>
        }
        data={groups?.all ?? []}
        renderItem={({ item }) => row(item, true)}
        empty={
          load.data?.state === 'missing' && {
            icon: 'people-circle-outline',
            title: 'Communities are on their way',
            subtitle: 'Topic spaces and peer support will open here soon.',
          }
        }
        ListFooterComponent={
          groups && (
            <>
              {groups.all.length === 0 && <Soft text="No communities here yet." style={styles.none} />}
              <CaughtUp text="That's every community" />
            </>
          )
        }
      />
      {mayCreate && (
        <CreateSheet
          uid={uid}
          visible={creating}
          onClose={() => setCreating(false)}
          onCreated={(slug) => go(`/community/${slug}`)}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  intro: { marginBottom: 6 },
  line: { marginTop: -2, marginBottom: 10 },
  kinds: { marginBottom: 12 },
  none: { textAlign: 'center', marginTop: 20 },
})
