import { Suspense, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { useLoad } from '@/core/data/use-load'
import { ago } from '@/core/date-words'
import { useNow } from '@/core/day/use-today'
import { lazy } from '@/core/lazy'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ReasonSheet } from '@/features/safety/reason-sheet'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { PageBody } from '@/ui/page'
import { RowError, Soft, useAction } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { StillRows } from '@/ui/still-rows'
import { Notice, Tag } from '@/ui/theme-kit'
import { personName } from '../names'
import { told } from '../told'
import type { Community } from '../types'
import { loadQueue, modAction, type Waiting } from './moderation-store'

const HelplineSheet = lazy(() =>
  import('@/features/moods/support/helpline-sheet').then((file) => ({ default: file.HelplineSheet })),
)

const isCrisis = ({ crisis_signal, hold_reason }: Waiting) => crisis_signal || hold_reason === 'harm_detail'

/** What waits for a check, or needs somebody's care. */
export function QueueTab({ community }: { community: Community }) {
  const load = useLoad(`community queue:${community.id}`, () => loadQueue(community.id), [
    'community_posts',
    'community_replies',
  ])
  const action = useAction({ perKey: true })
  const removal = useAction()
  const [removing, setRemoving] = useState<Waiting | null>(null)
  const [helps, setHelps] = useState<boolean | null>(null)
  const items = load.data?.state === 'ready' ? load.data.value : null

  const decide = ({ type, id }: Waiting, reason?: string) =>
    told(
      modAction(community.id, { action: reason ? 'remove' : 'approve', type, id, reason }),
      'That did not go through. Check your connection and try again.',
    )

  return (
    <>
      <PageBody key="queue" load={load} failed="Couldn't load the queue">
        <StillRows>
          {items?.some(isCrisis) && (
            <View style={styles.notice}>
              <Notice
                icon="heart-outline"
                text="Crisis items are on top. Answer the person with care, keep supportive words, take down only method detail. Wendlow is not a crisis service; the helplines are one tap away."
                action="Helplines"
                onAction={() => setHelps(true)}
              />
            </View>
          )}
        </StillRows>
        <StillRows
          empty={
            items && (
              <EmptyState
                icon="checkmark-done-outline"
                title="Nothing waiting"
                subtitle="Held posts and posts with crisis words appear here, oldest first."
              />
            )
          }
        >
          {items?.map((item) => (
            <WaitingCard
              key={item.id}
              item={item}
              isSaving={action.isBusy(item.id)}
              error={action.errorOf(item.id)}
              onApprove={() => void action.run(item.id, () => decide(item), { after: load.reload })}
              onRemove={() => setRemoving(item)}
            />
          ))}
        </StillRows>
      </PageBody>
      <ReasonSheet
        open={removing !== null}
        title="Why is it coming down?"
        rules={community.rules.map(({ title }) => title)}
        error={removal.error}
        onClose={() => {
          removal.say(null)
          setRemoving(null)
        }}
        onSubmit={async (reason) =>
          removing !== null && removal.run('remove', () => decide(removing, reason), { close: () => setRemoving(null) })
        }
      />
      <Suspense fallback={null}>
        {helps !== null && (
          <HelplineSheet
            visible={helps}
            onClose={() => setHelps(false)}
            title="Helplines"
            intro="The numbers people in this community are shown."
          />
        )}
      </Suspense>
    </>
  )
}

const HOLD_TAGS: Record<string, string> = { first_post: 'First post', harm_detail: 'Method detail' }

type Props = { item: Waiting; isSaving: boolean; error: string | null; onApprove: () => void; onRemove: () => void }

function WaitingCard({ item, isSaving, error, onApprove, onRemove }: Props) {
  const look = useNotebook()
  const now = useNow()
  const isHeld = item.status === 'held'
  const title = item.type === 'post' ? item.title : item.title ? `Reply on: ${item.title}` : 'A reply'
  const name = item.mine ? 'You' : personName(item.author)
  return (
    <Card style={styles.card}>
      <View style={styles.tags}>
        {isCrisis(item) && <Tag tone="danger" icon="heart-outline" label="Crisis words" />}
        {isHeld && <Tag label={HOLD_TAGS[item.hold_reason ?? ''] ?? 'Held words'} />}
        <Tag label={item.type === 'post' ? 'Post' : 'Reply'} />
      </View>
      <Text numberOfLines={2} style={face(look, 'bold', 16.5, { lineHeight: 23 })}>
        {title}
      </Text>
      {item.body !== '' && (
        <Text selectable style={face(look, 'regular', 15, { lineHeight: 22 })}>
          {item.body}
        </Text>
      )}
      <Soft
        size={13}
        text={`${within(name)}${item.is_anonymous ? ', posted as a member' : ''} · ${ago(item.created_at, new Date(now))}`}
      />
      <View style={styles.buttons}>
        <QuietButton
          label={isHeld ? 'Approve' : 'Looks fine'}
          disabled={isSaving}
          loading={isSaving}
          onPress={onApprove}
        />
        {!item.mine && <QuietButton tone="danger" label="Remove" disabled={isSaving} onPress={onRemove} />}
      </View>
      <RowError text={error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  notice: { marginBottom: 14 },
  card: { gap: 8 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginTop: 4 },
})
