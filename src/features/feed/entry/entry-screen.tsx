import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { htmlToText } from '@/core/day/diary-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { AuthorLine } from '@/features/communities/shared/author-line'
import { ReactionPills } from '@/features/communities/shared/reaction-pills'
import { useReactions } from '@/features/communities/shared/use-reactions'
import { JournalImage } from '@/features/journal/photos/private-image'
import { moodEmoji } from '@/features/moods/mood-rules'
import { ReportButton } from '@/features/safety/report-button'
import { useHidden } from '@/features/safety/use-hidden'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import { Icon } from '@/ui/icon'
import { KeptWords } from '@/ui/kept-words'
import { Card, HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { opening } from '@/ui/screen/open-path'
import { ErrorLine, go, goBack, LinkText, Soft } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { loadEntry, modeOf, noteLook, publicReplies, type SharedEntry } from './entry-store'
import { EntryReplies } from './replies'
import { ReplyComposer, replyKey, useReply } from './reply-composer'

const FOLLOWS = ['entry_comments', 'entry_reactions', 'journal_entries', 'blocks'] as const

/** A diary page that somebody shared, with what others answered. */
export default function EntryScreen() {
  const uid = useUserId()
  const { id = '' } = useParams<{ id?: string }>()
  const load = useLoad(uid && id && `entry:${uid}:${id}`, () => loadEntry(id), FOLLOWS, {
    name: `entry:${id}`,
    // What others share is theirs: they may take it down, and no phone keeps it.
    keeps: (answer) => answer.state === 'ready' && answer.value?.user_id === uid,
  })
  const hidden = useHidden(uid)
  const found = load.data?.state === 'ready' ? load.data.value : null
  const page = found && { ...found, replies: hidden.shown('comment', found.replies) }
  const isMine = page?.user_id === uid
  const reply = useReply(uid, id, page)
  const shownId = page?.id
  // Whoever deletes their page in its editor comes back here.
  const [wasMine, setWasMine] = useState(false)
  if (isMine && !wasMine) setWasMine(true)

  useEffect(() => {
    if (shownId && !isMine) noteLook(shownId, uid)
  }, [shownId, isMine, uid])

  const mode = page && modeOf(page)
  const { target, text } = reply.words
  // A private note to oneself reaches nobody: there one only answers.
  const mayReply = mode === 'private' && isMine ? target !== null || text !== '' : mode !== 'off'

  const edit = page && isMine ? opening(`/diary?date=${page.date}`) : undefined
  return (
    <Page
      header={
        <PageHeader
          title="Entry"
          onBack={() => goBack('/two')}
          right={edit && <HeaderAction icon="pencil" label="Edit" showLabel onPress={edit} />}
        />
      }
      load={load}
      failed="Couldn't load this page"
      composer={page && mayReply ? <ReplyComposer key={page.id} uid={uid} page={page} composer={reply} /> : undefined}
    >
      {page && <SharedPage uid={uid} page={page} readBefore={load.readBefore} isMine={isMine} />}
      {page && (
        <EntryReplies
          uid={uid}
          page={page}
          onReply={(target) => reply.change({ target })}
          onChanged={load.reload}
          onReported={hidden.reload}
        />
      )}
      {load.data?.state === 'ready' && !page && (
        <EmptyState
          icon="moon-outline"
          title="This page isn't here anymore"
          subtitle={wasMine ? 'You deleted it.' : 'The writer may have taken it down or made it private again.'}
        />
      )}
      {load.data?.state === 'ready' && (!page || mode === 'off') && (
        <KeptWords title="Your reply" draft={replyKey(uid, id)} field="text" />
      )}
    </Page>
  )
}

type SharedProps = { uid: string; page: SharedEntry; readBefore: string | null; isMine: boolean }

function SharedPage({ uid, page, readBefore, isMine }: SharedProps) {
  const look = useNotebook()
  const feeling = moodEmoji(page.mood)
  const counts = { felt: 0, thanks: 0 }
  for (const { kind } of page.reactions) if (kind === 'felt' || kind === 'thanks') counts[kind] += 1
  const reactions = useReactions({
    uid,
    of: 'entry',
    id: page.id,
    myKinds: page.reactions.filter(({ user_id }) => user_id === uid).map(({ kind }) => kind),
    readBefore,
    isMine,
  })
  // One's own page that isn't shared has no readers, but where a circle may read the whole diary.
  const isRead = !isMine || page.is_published || page.reactions.length > 0
  const day = opening(`/day?date=${page.date}`)
  const text = htmlToText(page.content).trim()

  return (
    <>
      <AuthorLine
        size={48}
        item={{ mine: isMine, author: page.author }}
        facts={[dateWords(page.date, 'shortDayAndYear'), isMine && 'yours']}
      >
        {!!feeling && <AnimatedEmoji emoji={feeling} size={22} />}
      </AuthorLine>
      <Card>
        {text === '' ? (
          <Text style={face(look, 'regular', 15, { lineHeight: 22, fontStyle: 'italic', color: look.inkSoft })}>
            (blank entry)
          </Text>
        ) : (
          <Text selectable style={face(look, 'regular', 16, { lineHeight: 25 })}>
            {text}
          </Text>
        )}
      </Card>
      {page.photos.map((path) => (
        <JournalImage key={path} memoryOnly path={path} style={styles.photo} />
      ))}
      {isRead && (
        <View style={styles.reactions}>
          <ReactionPills id={page.id} reactions={reactions} isMine={isMine} counts={isMine ? counts : null} />
          <ReplyCount count={publicReplies(page)?.length} />
        </View>
      )}
      <ErrorLine text={reactions.error} />
      {isMine ? (
        <View style={styles.own}>
          <Soft text={isRead ? 'Your page · reactions from readers show here' : 'Your page'} />
          {day && <LinkText label="See the day" onPress={() => go(`/day?date=${page.date}`)} />}
        </View>
      ) : (
        <ReportButton
          targetType="entry"
          targetId={page.id}
          label="Report this entry"
          onReported={() => goBack('/two')}
        />
      )}
    </>
  )
}

/** How many have answered for everybody to read. The list below says it to a screen reader. */
function ReplyCount({ count }: { count: number | undefined }) {
  const look = useNotebook()
  if (count === undefined) return null
  return (
    <View aria-hidden style={styles.count}>
      <Icon name="chatbubble-outline" size={18} color={look.inkSoft} />
      {count > 0 && <Text style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>{count}</Text>}
    </View>
  )
}

const styles = StyleSheet.create({
  photo: { height: 260, borderRadius: 14, marginBottom: 12 },
  reactions: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
  count: { flexDirection: 'row', alignItems: 'center', gap: 5, minHeight: 36 },
  own: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12, marginTop: 10, marginBottom: 14 },
})
