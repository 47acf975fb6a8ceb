import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useLoad } from '@/core/data/use-load'
import { useOutbox, useWithSent } from '@/core/data/use-outbox'
import { useToday } from '@/core/day/use-today'
import { shiftDay } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { PrivacyLine } from '@/features/health/frame/privacy-line'
import { walkTitle } from '@/features/health/health-rules'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { ListPage } from '@/ui/list-page'
import { Skeleton } from '@/ui/motion/press'
import { rise } from '@/ui/motion-kit'
import { Card, PageHeader, QuietButton } from '@/ui/notebook-kit'
import { WillSyncTag } from '@/ui/offline-notices'
import { Pressable } from '@/ui/pressable'
import { ErrorLine, go, LinkText, useAction } from '@/ui/screen-kit'
import { withWaitingWalks } from '../waiting-sessions'
import type { RoutePoint } from './geometry'
import { type PackedRoute, unpackRoute } from './route'
import { RouteShape } from './route-shape'
import { useRoutes } from './routes'
import { RoutesMap } from './routes-map'
import { useWaitingWalk } from './use-walk'
import { useWidth } from './use-width'
import { detailLine, monthLine } from './walk-words'
import { type ListedWalk, loadMonth, loadWalks, type MonthWalk, PAGE } from './walks-store'

const MONTH_DAYS = 30
/** How high the month's map is. */
const MAP = 220

/** All walks, under a map of those of the last month. */
export default function WalksScreen() {
  const uid = useUserId()
  const today = useToday()
  const since = shiftDay(today, 1 - MONTH_DAYS)
  const [shown, setShown] = useState(PAGE)
  const earlier = useAction()
  const waits = useWaitingWalk(uid)
  const list = useLoad(
    `walks:${uid}`,
    async () => {
      const read = Date.now()
      const walks = await loadWalks(uid, 0, shown)
      return { walks, hasMore: walks.length === shown, read }
    },
    ['activity_sessions'],
    'walks',
  )
  const month = useLoad(
    `walks-month:${uid}:${since}`,
    () => loadMonth(uid, since),
    ['activity_sessions'],
    'walks-month',
  )
  const { walks = [], hasMore = false } = list.data ?? {}
  const unread = useWithSent(uid, useOutbox(uid).items, list.data?.read)
  const shownWalks = withWaitingWalks<ShownWalk>(walks, unread, (walk) => ({ ...walk, note: null }))
  const storedRoute = useRoutes(uid, [...walks, ...(month.data ?? [])], list.data?.read)
  const waiting = shownWalks.filter(({ isWaiting }) => isWaiting)
  const routeOf = (id: string) => {
    const route = waiting.find((walk) => walk.id === id)?.route
    return route ? unpackRoute(route) : storedRoute(id)
  }
  const monthWalks = month.data && [
    ...waiting.filter(({ id, local_date }) => local_date >= since && !month.data?.some((walk) => walk.id === id)),
    ...month.data,
  ]

  const showEarlier = () =>
    earlier.run(
      'earlier',
      async () => {
        const more = await loadWalks(uid, walks.length)
        setShown(shown + PAGE)
        list.change((before) => {
          const listed = new Set(before.walks.map(({ id }) => id))
          return {
            ...before,
            walks: [...before.walks, ...more.filter(({ id }) => !listed.has(id))],
            hasMore: more.length === PAGE,
          }
        })
        return null
      },
      { failed: 'Could not load earlier walks. Try again.', feel: 'none' },
    )

  return (
    <ListPage
      header={<PageHeader title="Your walks" />}
      together
      load={{
        ...list,
        data: list.data || shownWalks.length > 0 ? { walks } : null,
        refresh: () => Promise.all([list.refresh(), month.reload()]),
      }}
      failedAgain="Could not load your walks. Pull down to try again."
      above={
        <>
          <PrivacyLine text="Your routes are only ever seen by you." />
          {waits && (
            <LinkText
              label="A walk waits to be saved"
              icon="cloud-upload-outline"
              onPress={() => go('/walk')}
              style={styles.waits}
            />
          )}
          {!!monthWalks?.length && walks.length > 0 && <Month walks={monthWalks} routeOf={routeOf} />}
        </>
      }
      empty={{
        icon: 'walk-outline',
        title: 'No walks yet',
        subtitle: 'Start one and its route, distance and time are kept here.',
        action: { label: 'Start a walk', onPress: () => go('/walk') },
      }}
      data={shownWalks}
      renderItem={({ item, index }) => <WalkLine walk={item} route={routeOf(item.id)} today={today} position={index} />}
      ListFooterComponent={
        hasMore ? (
          <View style={styles.foot}>
            <ErrorLine text={earlier.error} />
            <QuietButton
              label={earlier.busy ? 'Loading' : 'Show earlier walks'}
              disabled={earlier.busy !== null}
              onPress={showEarlier}
            />
          </View>
        ) : null
      }
    />
  )
}

type RouteOf = (id: string) => RoutePoint[] | null

function Month({ walks, routeOf }: { walks: MonthWalk[]; routeOf: RouteOf }) {
  const look = useNotebook()
  const { width, onLayout } = useWidth()
  const routes = walks.map(({ id }) => routeOf(id))
  const known = routes.filter((route) => route !== null)
  const hasMap = known.some((route) => route.length > 1)
  return (
    <Card>
      <View onLayout={onLayout} style={styles.month}>
        <Text role="heading" aria-level={2} style={kicker(look)}>
          The last 30 days
        </Text>
        <Text style={face(look, 'semibold', 16, { lineHeight: 21 })}>{monthLine(walks)}</Text>
        {hasMap && <RoutesMap routes={known} width={width} height={MAP} />}
        {!hasMap && known.length < routes.length && <Skeleton height={MAP} radius={14} />}
      </View>
    </Card>
  )
}

type ShownWalk = ListedWalk & { route?: PackedRoute | null; isWaiting?: true }

type LineProps = { walk: ShownWalk; route: RoutePoint[] | null; today: string; position: number }

function WalkLine({ walk, route, today, position }: LineProps) {
  const look = useNotebook()
  const detail = detailLine(walk)
  return (
    <Animated.View entering={rise(position)}>
      <Pressable
        role="button"
        disabled={walk.isWaiting}
        onPress={() => {
          tap()
          go(`/walks/${walk.id}`)
        }}
        style={({ pressed }) => [
          styles.row,
          { backgroundColor: look.sheet, borderColor: look.line },
          pressed && styles.pressed,
        ]}
      >
        <RouteShape fixes={route} size={56} color={look.ink} faint={look.line} />
        <View style={styles.words}>
          <Text style={face(look, 'semibold', 15, { lineHeight: 20 })}>{walkTitle(walk, today)}</Text>
          {!!detail && <Text style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>{detail}</Text>}
          {!!walk.note && (
            <Text numberOfLines={1} style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
              {walk.note}
            </Text>
          )}
        </View>
        {walk.isWaiting ? <WillSyncTag /> : <Icon name="chevron-forward" size={16} color={look.inkFaint} />}
      </Pressable>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  waits: { marginBottom: 14 },
  month: { gap: 6 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    borderWidth: 1,
    borderRadius: 16,
    padding: 10,
    marginBottom: 10,
  },
  words: { flex: 1, gap: 1 },
  pressed: { opacity: 0.6 },
  foot: { alignItems: 'center', paddingTop: 6 },
})
