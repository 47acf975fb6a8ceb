import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { PressableScale, SkeletonFeed } from '@/ui/motion/press'
import { Gliding, rise } from '@/ui/motion-kit'
import { Card } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { PlacedCards } from '@/ui/placed-cards'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { SectionLabel, Soft } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { TabTitle } from '@/ui/tab-title'
import { JoinPanel } from '../joining/join-panel'
import { PublicFinder } from '../joining/public-finder'
import { CircleRow } from './circle-row'
import { CreateCircle } from './create-circle-card'
import { DiaryShareNotice } from './diary-share-notice'
import { useCirclesTab } from './use-circles-tab'

type Panel = 'create' | 'join' | 'find'

/** The person's circles, and the ways into others. */
export function Circles() {
  const look = useNotebook()
  const uid = useUserId()
  const { load, circles, chats, isMissing, tick, errorOf } = useCirclesTab(uid)
  const [panel, setPanel] = useState<Panel | null>(null)
  const [query, setQuery] = useState('')
  const [code, setCode] = useState('')

  const toggle = (wanted: Panel) => setPanel(panel === wanted ? null : wanted)
  const closes = (one: Panel) => () => setPanel((now) => (now === one ? null : now))
  const communities = opening('/communities')

  return (
    <Page
      load={load}
      failed="Couldn't load your circles"
      failedAgain="Couldn't refresh your circles"
      waiting={<SkeletonFeed count={4} />}
      lead={
        <>
          <Title hasCommunities={communities !== undefined} />
          {!isMissing && (
            <View style={styles.ways}>
              <Way icon="add" label="Create" isOpen={panel === 'create'} onPress={() => toggle('create')} />
              <Way icon="key-outline" label="Join code" isOpen={panel === 'join'} onPress={() => toggle('join')} />
              <Way
                icon="search"
                label="Find a public circle"
                isOpen={panel === 'find'}
                onPress={() => toggle('find')}
                wide
              />
            </View>
          )}
          {panel === 'create' && <CreateCircle uid={uid} onMade={closes('create')} />}
          {panel === 'join' && <JoinPanel code={code} onChange={setCode} onClose={closes('join')} />}
          {panel === 'find' && (
            <Gliding entering={rise()}>
              <PublicFinder uid={uid} query={query} onQueryChange={setQuery} />
            </Gliding>
          )}
          <DiaryShareNotice uid={uid} />
        </>
      }
    >
      {() => (
        <>
          {isMissing && (
            <EmptyState icon="people-outline" title="Not ready yet" subtitle="Circles will be here soon." />
          )}
          {circles?.length === 0 && panel !== 'create' && (
            <EmptyState
              icon="people-outline"
              title="No circles yet"
              subtitle="Start one and share its link. Got a code from someone? Tap Join code above. Or find a public circle to join."
              action={{ label: 'Create a circle', onPress: () => setPanel('create') }}
            />
          )}
          {circles && circles.length > 0 && <SectionLabel text="Your circles" />}
          {circles?.map((circle, place) => (
            <Gliding key={circle.id} entering={rise(place)}>
              <CircleRow
                circle={circle}
                chat={chats?.get(circle.id)}
                error={errorOf(circle)}
                onTick={() => tick(circle)}
              />
            </Gliding>
          ))}
          <PlacedCards place="circles" facts={{ uid }} order={[]} />
          {communities && (
            <Pressable role="link" onPress={communities}>
              <Card style={styles.communities}>
                <Text style={face(look, 'regular', 14.5, { flex: 1, lineHeight: 20 })}>
                  <Text style={face(look, 'bold', 14.5)}>Communities</Text>: topic spaces open to everyone
                </Text>
                <Icon name="chevron-forward" size={18} color={look.inkFaint} />
              </Card>
            </Pressable>
          )}
        </>
      )}
    </Page>
  )
}

function Title({ hasCommunities }: { hasCommunities: boolean }) {
  const intro =
    'A small space for you two or a group. Join with a code or find a public circle, chat instantly, track life together.'
  return (
    <View style={styles.top}>
      <TabTitle title="Circles" />
      <Soft text={hasCommunities ? `${intro} Big open groups live in Communities.` : intro} />
    </View>
  )
}

type WayProps = { icon: IconName; label: string; isOpen: boolean; onPress: () => void; wide?: boolean }

/** Opens one of the panels, and closes it. */
function Way({ icon, label, isOpen, onPress, wide = false }: WayProps) {
  const look = useNotebook()
  const ink = isOpen ? look.page : look.ink
  return (
    <PressableScale
      role="button"
      aria-expanded={isOpen}
      scaleTo={0.97}
      onPress={() => {
        tap()
        onPress()
      }}
      style={[
        styles.way,
        wide && styles.wide,
        { backgroundColor: isOpen ? look.ink : look.sheet, borderColor: isOpen ? look.ink : look.lineStrong },
      ]}
    >
      <Icon name={icon} size={17} color={ink} />
      <Text style={face(look, 'semibold', 14.5, { flexShrink: 1, color: ink, lineHeight: 20 })}>{label}</Text>
      {wide && <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={16} color={ink} />}
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  top: { gap: 10, marginBottom: 14 },
  ways: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginBottom: 14 },
  way: {
    flexGrow: 1,
    flexBasis: 120,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 7,
    paddingHorizontal: 10,
    paddingVertical: 8,
    borderWidth: 1,
    borderRadius: 12,
  },
  wide: { flexBasis: '100%' },
  communities: { flexDirection: 'row', alignItems: 'center', gap: 12 },
})
