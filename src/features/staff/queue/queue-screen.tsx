import { StyleSheet, View } from 'react-native'
import { oneLine } from '@/core/cut-text'
import { useLoad } from '@/core/data/use-load'
import { timeAgo } from '@/core/date-words'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { Icon } from '@/ui/icon'
import { ListPage } from '@/ui/list-page'
import { Card, PageHeader } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go, goBack, Soft } from '@/ui/screen-kit'
import { CaughtUp, Tag } from '@/ui/theme-kit'
import { StaffPage } from '../staff-page'
import { LEFT_TO, REASON_WORDS, TARGET_WORDS, textOf, wordOf } from '../staff-words'
import { loadQueue, type QueueItem } from './queue-store'

/** What waits for a decision. */
export default function QueueScreen() {
  return (
    <StaffPage title="Safety queue" eyebrow="Admin" permission="queue.review">
      {() => <Queue />}
    </StaffPage>
  )
}

function Queue() {
  const uid = useUserId()
  const load = useLoad(`staff-queue:${uid}`, loadQueue, ['reports'])
  const items = load.data?.state === 'ready' ? load.data.value : []
  const order =
    items.length === 0
      ? 'Nothing waiting'
      : items.some(({ isCrisis }) => isCrisis)
        ? 'Crisis items first'
        : 'Oldest first'
  return (
    <ListPage
      header={<PageHeader title="Safety queue" eyebrow="Admin" onBack={() => goBack('/admin')} />}
      load={load}
      failed="Couldn't load the queue"
      data={items}
      renderItem={({ item }) => <QueueRow item={item} isMine={item.authorId === uid} />}
      above={load.data?.state === 'ready' && <Soft text={order} style={styles.order} />}
      empty={{
        icon: 'checkmark-done-outline',
        title: 'All clear',
        subtitle: 'Reports, held posts and appeals appear here.',
      }}
      ListFooterComponent={items.length > 0 && <CaughtUp text="That's everything waiting" />}
    />
  )
}

const queryOf = ({ targetType, targetId, kind, appealId, isCrisis }: QueueItem) =>
  new URLSearchParams({
    type: targetType,
    id: targetId,
    kind,
    appeal: appealId ?? '',
    crisis: isCrisis ? '1' : '',
  }).toString()

function QueueRow({ item, isMine }: { item: QueueItem; isMine: boolean }) {
  const look = useNotebook()
  const now = new Date(useNow())
  const reasons = item.reasons.map((reason) => wordOf(REASON_WORDS, reason)).join(', ')
  return (
    // Nobody opens a case about themselves.
    <Pressable role="link" disabled={isMine} onPress={() => go(`/admin/item?${queryOf(item)}`)}>
      <Card style={item.isCrisis && { borderColor: look.danger }}>
        <View style={styles.tags}>
          {item.isCrisis && <Tag icon="heart" tone="danger" label="Crisis" />}
          <Tag label={wordOf(TARGET_WORDS, item.targetType)} />
          {item.kind === 'held' && <Tag icon="time-outline" label="Held" />}
          {item.kind === 'appeal' && <Tag icon="refresh" label="Appeal" />}
          {isMine && <Tag label="You" />}
          <Text style={face(look, 'regular', 12.5, { ...styles.age, color: look.inkSoft })}>
            {timeAgo(item.firstAt, now)}
          </Text>
        </View>
        <Text style={face(look, 'bold', 15, { lineHeight: 21 })}>
          {item.kind === 'report' && item.reports > 1 ? `${reasons} · ${item.reports} reports` : reasons}
        </Text>
        {item.isGone ? (
          <Soft text="Already gone" />
        ) : (
          !!item.preview && (
            <Text numberOfLines={3} style={face(look, 'regular', 14.5, { lineHeight: 21 })}>
              {oneLine(textOf(item.kind === 'appeal' ? item.kind : item.targetType, item.preview))}
            </Text>
          )
        )}
        {item.targetType !== 'concern' && (
          <View style={styles.author}>
            <Icon name="person-outline" size={14} color={look.inkSoft} />
            <Text numberOfLines={1} style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>
              {item.authorName ?? 'Account deleted'}
            </Text>
          </View>
        )}
        {item.leftTo && <Soft text={wordOf(LEFT_TO, item.leftTo)} style={styles.turn} />}
      </Card>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  order: { marginBottom: 10 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 6, marginBottom: 8 },
  age: { marginLeft: 'auto', lineHeight: 18 },
  author: { flexDirection: 'row', alignItems: 'center', gap: 6, marginTop: 8 },
  turn: { marginTop: 6 },
})
