import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { createdDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { AuthorLine } from '@/features/communities/shared/author-line'
import { PostedPicture } from '@/features/communities/shared/posted-picture'
import { ReactionPills } from '@/features/communities/shared/reaction-pills'
import { useReactions } from '@/features/communities/shared/use-reactions'
import { ReportButton } from '@/features/safety/report-button'
import { Icon, type IconName } from '@/ui/icon'
import { KeptWords } from '@/ui/kept-words'
import { Card, HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ErrorLine, goBack, Soft } from '@/ui/screen-kit'
import { EmptyState, LoadError } from '@/ui/states'
import { BottomSheet } from '@/ui/theme-kit'
import { ReplyComposer, replyKey } from './reply-composer'
import { ThoughtReplies } from './thought-replies'
import { loadThought, loadThoughtReplies, noteLook, type Thought } from './thoughts-store'

/** One thought, with what others felt and answered. */
export default function ThoughtScreen() {
  const uid = useUserId()
  const { id = '' } = useParams<{ id?: string }>()
  const load = useLoad(uid && id && `thought:${uid}:${id}`, () => loadThought(id), [
    'thoughts',
    'thought_comments',
    'thought_reactions',
    'blocks',
  ])
  // By themselves: where only they can't be read again, those on the screen stay.
  const replies = useLoad(uid && id && `thought replies:${uid}:${id}`, () => loadThoughtReplies(id), [
    'thought_comments',
    'blocks',
  ])
  const thought = load.data?.state === 'ready' ? load.data.value : null
  const [reporting, setReporting] = useState(false)
  const lookedAt = thought && !thought.mine ? thought.id : null

  useEffect(() => {
    if (lookedAt) noteLook(lookedAt, uid)
  }, [lookedAt, uid])

  return (
    <>
      <Page
        header={
          <PageHeader
            title="Thought"
            onBack={() => goBack('/thoughts')}
            right={
              thought && !thought.mine ? (
                <HeaderAction icon="ellipsis-vertical" label="More" onPress={() => setReporting(true)} />
              ) : undefined
            }
          />
        }
        load={{ ...load, refresh: () => Promise.all([load.refresh(), replies.reload()]) }}
        failed="Couldn't load this thought"
        composer={
          thought ? (
            <ReplyComposer
              key={thought.id}
              uid={uid}
              thought={thought}
              replies={replies.data?.state === 'ready' ? replies.data.value : []}
            />
          ) : undefined
        }
      >
        {thought && <Shown uid={uid} thought={thought} readBefore={load.readBefore} />}
        {thought && replies.data?.state === 'ready' && (
          <ThoughtReplies uid={uid} mine={thought.mine} replies={replies.data.value} onChanged={replies.reload} />
        )}
        {thought && replies.data === null && replies.failed && (
          <LoadError compact title="Couldn't load the replies" onRetry={replies.reload} />
        )}
        {load.data?.state === 'ready' && !thought && (
          <>
            <EmptyState
              icon="chatbubble-ellipses-outline"
              title="This thought isn't here anymore"
              subtitle="The writer may have taken it down or made it private again."
            />
            <KeptWords title="Your reply" draft={replyKey(uid, id)} field="text" />
          </>
        )}
      </Page>
      <BottomSheet visible={reporting} onClose={() => setReporting(false)}>
        <ReportButton
          targetType="thought"
          targetId={id}
          label="Report this thought"
          onDone={() => setReporting(false)}
          onReported={() => goBack('/thoughts')}
        />
      </BottomSheet>
    </>
  )
}

function Shown({ uid, thought, readBefore }: { uid: string; thought: Thought; readBefore: string | null }) {
  const look = useNotebook()
  const { id, content, photo_url: photo, mine, counts } = thought
  const reactions = useReactions({ uid, of: 'thought', id, myKinds: thought.my_kinds, readBefore, isMine: mine })
  const words = content.trim()
  return (
    <>
      <AuthorLine
        size={48}
        item={thought}
        facts={[dateWords(createdDay(thought.created_at), 'shortDayAndYear'), mine && 'yours']}
      />
      <Card>
        <Text
          selectable
          style={
            words
              ? face(look, 'regular', 17, { lineHeight: 26 })
              : face(look, 'regular', 15, { lineHeight: 22, fontStyle: 'italic', color: look.inkSoft })
          }
        >
          {words || '(no text)'}
        </Text>
      </Card>
      {photo && <PostedPicture value={photo} style={styles.photo} />}
      <View style={styles.row}>
        <ReactionPills id={id} reactions={reactions} isMine={mine} counts={counts} />
        {counts && (
          <View style={styles.counts}>
            <Count
              icon="chatbubble-outline"
              count={thought.replies}
              label={thought.replies === 1 ? '1 reply' : `${thought.replies} replies`}
            />
            <Count icon="eye-outline" count={counts.views} label={`Seen by ${counts.views}`} />
          </View>
        )}
      </View>
      <ErrorLine text={reactions.error} />
      {mine && <Soft text="Your thought · reactions from readers show here" style={styles.own} />}
    </>
  )
}

function Count({ icon, count, label }: { icon: IconName; count: number; label: string }) {
  const look = useNotebook()
  return (
    <View accessible aria-label={label} style={styles.count}>
      <Icon name={icon} size={18} color={look.inkSoft} />
      {count > 0 && <Text style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>{count}</Text>}
    </View>
  )
}

const styles = StyleSheet.create({
  photo: { height: 260, marginTop: 0, marginBottom: 12 },
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    marginBottom: 12,
  },
  counts: { flexDirection: 'row', gap: 14 },
  count: { flexDirection: 'row', alignItems: 'center', gap: 5, minHeight: 36 },
  own: { marginTop: 8, fontStyle: 'italic' },
})
