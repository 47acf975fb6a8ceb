import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import type { ChallengeBoard } from '@/features/challenges/challenge-rules'
import { FieldsShut } from '@/ui/fields-shut'
import { Card, DidIt, QuietButton } from '@/ui/notebook-kit'
import { go, LinkText, RowError, Soft } from '@/ui/screen-kit'
import { useOnceStill } from '@/ui/use-once-still'
import {
  finishLine,
  isFinished,
  type MissionDef,
  type MissionProgress,
  missionTag,
  progressLine,
  suitsFriends,
} from './mission-rules'

/** Why the last press failed, or what it has done. */
type MissionNote = { error: string | null; text: string | null }
type Shared = {
  mission: MissionDef
  note: MissionNote
  /** Something is being written, about this one or another. */
  busy: boolean
  /** Whether this is being written about it. */
  isBusy: (what: string) => boolean
}

type OfferProps = Shared & { full: boolean; onTry: () => void; onAside: () => void }

/** A mission that may be tried, or set aside for the month. */
export function OfferedMission({ mission, note, busy, isBusy, full, onTry, onAside }: OfferProps) {
  const adding = isBusy('try')
  const tries = adding ? 'Adding…' : 'Try this'
  return (
    <Card style={styles.card}>
      <Words mission={mission} />
      <Soft size={13} text={missionTag(mission)} />
      <View style={styles.buttons}>
        <QuietButton once label={tries} spoken={`${tries}: ${mission.title}`} disabled={busy || full} onPress={onTry} />
        <QuietButton
          once
          label="Not this one"
          spoken={`Not this one: ${mission.title}`}
          disabled={adding}
          onPress={onAside}
        />
        <Links mission={mission} />
      </View>
      <Note note={note} />
    </Card>
  )
}

type ChosenProps = Shared & {
  mine: MissionProgress
  board: ChallengeBoard | undefined
  today: string
  onCount: () => unknown
  onDone: () => void
  onWeekStep: () => void
  onLetGo: () => void
}

/** A mission that the person has taken on, as far as it has come. */
export function ChosenMission({ mission, mine, board, today, note, busy, isBusy, ...on }: ChosenProps) {
  const look = useNotebook()
  const { kind } = mission
  // Its keys leave once it is done, and the next mission comes up.
  const isDone = isFinished(mission, mine, board, today)
  const finished = useOnceStill(isDone)
  const line = finished ? finishLine(mission, board) : progressLine(mission, mine, board, today)
  const { challengeId } = mine
  const countedToday = mine.countedOn === today
  const isLeaving = isBusy('let go')
  const count = kind === 'days' && (
    <FieldsShut value={isLeaving}>
      <View style={isLeaving && styles.shut}>
        <DidIt
          state={countedToday ? 'done' : 'todo'}
          words={isBusy('take back') ? 'Taking it back…' : isBusy('count') ? 'Counting…' : 'Count today'}
          onPress={on.onCount}
        />
      </View>
    </FieldsShut>
  )
  return (
    <Card style={styles.card}>
      <Text style={kicker(look)}>{finished ? 'Done' : 'Trying'}</Text>
      <Words mission={mission} />
      {line && (
        <Text
          aria-live={kind === 'once' ? 'polite' : undefined}
          style={face(look, 'semibold', 14.5, { lineHeight: 20 })}
        >
          {line}
        </Text>
      )}
      {finished ? (
        // The day that finished it can still be taken back, and then counted again.
        (countedToday || !isDone) && count
      ) : (
        <>
          <View style={styles.buttons}>
            {count}
            {kind === 'amount' && challengeId && (
              <QuietButton label="Add an amount" onPress={() => go(`/challenge/${challengeId}`)} />
            )}
            {kind === 'once' && (
              <QuietButton
                icon="checkmark"
                label={isBusy('done') ? 'Saving…' : 'Done'}
                disabled={busy || isDone}
                onPress={on.onDone}
              />
            )}
            <QuietButton icon="calendar-outline" label="Make this my week step" onPress={on.onWeekStep} />
            <Links mission={mission} withFriends />
          </View>
          <LinkText once tone="quiet" label="Let go" disabled={busy} onPress={on.onLetGo} style={styles.letGo} />
        </>
      )}
      <Note note={note} />
    </Card>
  )
}

function Words({ mission: { title, body } }: { mission: MissionDef }) {
  const look = useNotebook()
  return (
    <>
      <Text role="heading" aria-level={2} style={face(look, 'semibold', 17, { lineHeight: 23 })}>
        {title}
      </Text>
      {body !== '' && <Soft text={body} />}
    </>
  )
}

/** Where else in the app a mission can begin. */
function Links({ mission, withFriends = false }: { mission: MissionDef; withFriends?: boolean }) {
  const { slug, title } = mission
  const named = encodeURIComponent(title)
  return (
    <>
      {slug === 'find-a-program' && hasPath('/plan-new') && (
        <QuietButton icon="people-outline" label="Find a program" onPress={() => go('/plan-new')} />
      )}
      {slug === 'plan-eid' && hasPath('/teams') && (
        <QuietButton icon="flag-outline" label="Make it a team goal" onPress={() => go(`/teams?title=${named}`)} />
      )}
      {withFriends && suitsFriends(mission) && hasPath('/streaks') && (
        <QuietButton
          icon="person-add-outline"
          label="Do this with one friend"
          onPress={() => go(`/streaks?action=${named}`)}
        />
      )}
    </>
  )
}

function Note({ note: { error, text: done } }: { note: MissionNote }) {
  const look = useNotebook()
  const text = useOnceStill(done)
  return (
    <>
      <RowError text={error} />
      {text && (
        <Text aria-live="polite" style={face(look, 'medium', 13.5, { lineHeight: 19, color: look.inkSoft })}>
          {text}
        </Text>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 4 },
  shut: { opacity: 0.5 },
  letGo: { alignSelf: 'flex-start', marginTop: 8, marginBottom: 4 },
})
