import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { changed } from '@/core/data/changed'
import { useLoad } from '@/core/data/use-load'
import { timeAgo } from '@/core/date-words'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card } from '@/ui/notebook-kit'
import { LinkText, SectionLabel, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { loadActivity } from '../activity-store'
import { activityPieces, piecesText, type TeamActivity } from '../activity-words'
import { movedSince } from './goal-rules'

const FIRST = 6

type Props = {
  visionId: string
  uid: string
  /** Whoever isn't known is "Someone". */
  nameOf: (id: string) => string | undefined
  /** Only what happened with this task. */
  taskId?: string
  title?: string
  /** Without the heading and the card, for one that stands there already. */
  bare?: boolean
}

/** What happened lately in a goal, or with one of its tasks. For members: others are told nothing. */
export function ActivityFeed({ visionId, uid, nameOf, taskId, title = 'Recent activity', bare = false }: Props) {
  const { data, savedAt, reload, ...load } = useLoad(
    uid && `team-activity:${uid}:${visionId}:${taskId ?? ''}`,
    () => loadActivity(visionId, { taskId }),
    ['team_visions', 'team_tasks', 'team_task_assignees', 'team_task_comments', 'team_check_ins', 'team_members'],
    `team-activity:${visionId} ${taskId ?? ''}`,
  )
  // Without a connection the page says since when the phone has it.
  const failed = load.failed && !savedAt
  const [showsAll, setShowsAll] = useState(false)
  const now = new Date(useNow())
  const lines = data?.state === 'ready' ? data.value : []
  // The page may be older than this list, and would count, name and invite people as if nobody had come or gone.
  const moved = nameOf(uid) && movedSince(lines, nameOf)
  useEffect(() => {
    if (moved) changed('team_members')
  }, [moved])
  if (!failed && data?.state !== 'ready') return null

  const more = showsAll ? 0 : lines.length - FIRST
  const none = taskId
    ? 'Nothing has happened on this task yet.'
    : 'Nothing yet. When someone adds, takes or finishes a task, it shows here.'
  const content = (
    <>
      {failed ? (
        <LoadError compact title="Couldn't load the activity" onRetry={reload} />
      ) : (
        lines.length === 0 && <Soft text={none} />
      )}
      {(more > 0 ? lines.slice(0, FIRST) : lines).map((line) => (
        <ActivityLine key={line.id} line={line} nameOf={nameOf} uid={uid} when={timeAgo(line.createdAt, now)} />
      ))}
      {more > 0 && <LinkText label={`Show ${more} more`} onPress={() => setShowsAll(true)} />}
    </>
  )
  if (bare) return <View style={styles.lines}>{content}</View>
  return (
    <>
      <SectionLabel text={title} />
      <Card style={styles.lines}>{content}</Card>
    </>
  )
}

type LineProps = Pick<Props, 'nameOf' | 'uid'> & { line: TeamActivity; when: string }

function ActivityLine({ line, nameOf, uid, when }: LineProps) {
  const look = useNotebook()
  const pieces = activityPieces(line, nameOf, uid)
  return (
    <View accessible aria-label={`${piecesText(pieces)}, ${when}`} style={styles.line}>
      <View style={[styles.dot, { backgroundColor: look.lineStrong }]} />
      <View style={styles.told}>
        <Text
          numberOfLines={3}
          style={face(look, 'regular', 14, { ...styles.words, color: look.inkSoft, lineHeight: 20 })}
        >
          {pieces.map(({ text, strong }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a sentence's pieces never move
            <Text key={place} style={strong && face(look, 'semibold', 14)}>
              {text}
            </Text>
          ))}
        </Text>
        <Text style={face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 20 })}>{when}</Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  lines: { gap: 11 },
  line: { flexDirection: 'row', gap: 10 },
  dot: { width: 6, height: 6, borderRadius: 3, marginTop: 7 },
  // On a narrow phone the time goes below the words.
  told: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', columnGap: 10 },
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 170 },
})
