import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { weekdayOf } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { circlePath } from '@/features/circles/circle-link'
import { Gliding, rise } from '@/ui/motion-kit'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { type Action, ErrorLine, go, LinkText, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { StillRows } from '@/ui/still-rows'
import type { Suggestion } from './suggestion-rules'
import { joinSuggested, loadSuggestions, putAway } from './suggestions-store'

const MONDAY = 1

/** On Mondays, for whoever wants suggestions: what they might join. */
export function FindYourCircle({ uid }: { uid: string }) {
  const today = useToday()
  return weekdayOf(today) === MONDAY ? <Suggestions uid={uid} today={today} /> : null
}

function Suggestions({ uid, today }: { uid: string; today: string }) {
  const load = useLoad(`find-your-circle:${uid}:${today}`, () => loadSuggestions(uid, today), [
    'circle_members',
    'challenge_members',
    'users',
  ])
  const action = useAction()
  const [hasCohorts, setHasCohorts] = useState(true)
  const found = load.data?.state === 'ready' ? load.data.value : []
  if (found.length === 0 || !hasCohorts) return null

  const takeOff = (key: string) =>
    load.change((now) => withValue(now, (value) => value.filter((other) => other.key !== key)))
  const join = ({ key, planId = '' }: Suggestion) => {
    let circleId = ''
    const write = async () => {
      const joined = await joinSuggested(uid, planId)
      if (!joined.ok) {
        if (joined.message === null) setHasCohorts(false)
        return joined.message ?? ''
      }
      takeOff(key)
      circleId = joined.circleId
      return null
    }
    return action.run(key, write, {
      failed: "Couldn't join. Check your connection and try again.",
      open: () => go(circlePath(circleId)),
    })
  }
  return (
    <Gliding entering={rise()}>
      <Card>
        <CardHead title="Find your circle" />
        <Soft text="Picked from your own plans and circles. You are never suggested to anyone." style={styles.note} />
        {load.failed && <LoadError compact title="Couldn't load circles you might like" onRetry={load.reload} />}
        <StillRows ruled>
          {found.map((suggestion) => (
            <Row
              key={suggestion.key}
              suggestion={suggestion}
              action={action}
              onJoin={() => join(suggestion)}
              onPutAway={() =>
                action.run(`not ${suggestion.key}`, () => putAway(uid, suggestion.key), {
                  failed: "Couldn't save that. Try again.",
                  feel: 'none',
                  after: () => takeOff(suggestion.key),
                })
              }
            />
          ))}
        </StillRows>
      </Card>
    </Gliding>
  )
}

type RowProps = { suggestion: Suggestion; action: Action; onJoin: () => void; onPutAway: () => void }

function Row({ suggestion: { key, kind, title, why, href }, action, onJoin, onPutAway }: RowProps) {
  const look = useNotebook()
  const isBusy = action.busy !== null
  const isJoining = action.busy === key
  return (
    <View style={styles.row}>
      <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 21 })}>
        {title}
      </Text>
      <Text numberOfLines={2} style={face(look, 'regular', 13.5, { color: look.inkSoft, lineHeight: 19 })}>
        {why}
      </Text>
      <View style={styles.actions}>
        {kind === 'cohort' ? (
          <QuietButton
            icon="people-outline"
            label={isJoining ? 'Joining…' : 'Join'}
            disabled={isBusy}
            onPress={onJoin}
          />
        ) : (
          <QuietButton icon="arrow-forward" label="Open" disabled={isBusy} onPress={() => go(href)} />
        )}
        <LinkText
          tone="quiet"
          label="Not for me"
          spoken={`${title}: not for me`}
          disabled={isBusy}
          onPress={onPutAway}
          style={styles.away}
        />
      </View>
      {(action.errorAt === key || action.errorAt === `not ${key}`) && <ErrorLine text={action.error} />}
    </View>
  )
}

const styles = StyleSheet.create({
  note: { marginBottom: 4 },
  row: { paddingVertical: 8, gap: 2 },
  away: { alignSelf: 'center' },
  actions: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 16, rowGap: 8, marginTop: 8 },
})
