import { StyleSheet, View } from 'react-native'
import { naming } from '@/core/cut-text'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { ago } from '@/core/date-words'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { AuthorLine, writerOf } from '@/features/communities/shared/author-line'
import { PostedPicture } from '@/features/communities/shared/posted-picture'
import { useHidden } from '@/features/safety/use-hidden'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { ListPage } from '@/ui/list-page'
import { SkeletonFeed } from '@/ui/motion/press'
import { Card, PageHeader } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { ErrorLine, goBack, Soft, useLastPress } from '@/ui/screen-kit'
import { ThoughtComposer } from './thought-composer'
import { loadThoughts, removeThought, type Thought } from './thoughts-store'

/** What people think aloud, the newest first, with one's own words above. */
export default function ThoughtsScreen() {
  const uid = useUserId()
  const { compose } = useParams<{ compose?: string }>()
  const load = useLoad(uid && `thoughts:${uid}`, loadThoughts, ['thoughts', 'thought_comments', 'blocks'])
  const hidden = useHidden(uid)
  const deletions = useLastPress<boolean>('deleted thoughts', {
    failed: 'Could not delete that thought. Try again.',
    stored: (id, isGone) =>
      isGone && load.change((now) => withValue(now, (thoughts) => thoughts.filter((one) => one.id !== id))),
  })
  const all = load.data?.state === 'ready' ? load.data.value : []
  const shown = hidden.shown('thought', all).filter(({ id }) => !deletions.shown(id, false, load.readBefore))

  const remove = (thought: Thought) => {
    tap()
    void deletions.press(thought.id, false, true, () => removeThought(thought, uid))
  }

  return (
    <ListPage
      header={<PageHeader eyebrow="Shared moments" title="Thoughts" onBack={() => goBack('/two')} />}
      load={load}
      failed="Couldn't load thoughts"
      failedAgain="Couldn't load every thought"
      waiting={<SkeletonFeed count={3} />}
      above={
        uid ? (
          <>
            <Soft text="A small place for what is on your mind" style={styles.line} />
            <ThoughtComposer key={uid} uid={uid} autoFocus={compose === '1'} />
          </>
        ) : null
      }
      data={shown}
      renderItem={({ item }) => (
        <ThoughtCard thought={item} error={deletions.errorOf(item.id)} onDelete={() => remove(item)} />
      )}
      empty={
        load.data?.state === 'ready' && {
          icon: 'chatbubble-ellipses-outline',
          title: 'No thoughts yet',
          subtitle: 'Be the first to share what is on your mind. A line, a feeling, or a moment is enough.',
        }
      }
    />
  )
}

type CardProps = { thought: Thought; error: string | null; onDelete: () => void }

function ThoughtCard({ thought, error, onDelete }: CardProps) {
  const look = useNotebook()
  const now = new Date(useNow())
  const { id, content, photo_url: photo, mine, is_anonymous } = thought
  const small = face(look, 'semibold', 13, { lineHeight: 18, color: look.inkSoft })
  return (
    <Card>
      <AuthorLine
        item={thought}
        name={mine && !is_anonymous ? 'You' : undefined}
        facts={[ago(thought.created_at, now)]}
        end={
          mine && (
            <Pressable
              once
              role="button"
              aria-label={naming('Delete this thought', content)}
              hitSlop={12}
              onPress={onDelete}
            >
              <Icon name="trash-outline" size={17} color={look.inkSoft} />
            </Pressable>
          )
        }
      />
      {content !== '' && (
        <Text selectable style={face(look, 'regular', 15.5, { lineHeight: 23 })}>
          {content}
        </Text>
      )}
      {photo && <PostedPicture value={photo} />}
      <ErrorLine text={error} />
      <Pressable
        role="link"
        aria-label={`Felt this, Reply to ${writerOf(thought)}`}
        onPress={opening(`/thought/${id}`)}
        style={({ pressed }) => [styles.actions, pressed && styles.pressed]}
      >
        <View style={[styles.pill, { borderColor: look.line }]}>
          <Text style={small}>🫶 Felt this</Text>
        </View>
        <View style={[styles.pill, { borderColor: look.line }]}>
          <Icon name="chatbubble-outline" size={15} color={look.inkSoft} />
          <Text style={small}>Reply</Text>
        </View>
      </Pressable>
    </Card>
  )
}

const styles = StyleSheet.create({
  line: { marginBottom: 12 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 12 },
  pressed: { opacity: 0.6 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 36,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 18,
  },
})
