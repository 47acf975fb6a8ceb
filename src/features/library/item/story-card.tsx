import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { createdDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { bump } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Dialog, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { friendlyDay, type LibraryItem, STATUS_META } from '../item-rules'
import { removeEvent } from '../moves-store'
import { type StoryStep, storySteps } from './item-words'
import type { ItemPage } from './use-item'

/** How a thing came to where it is. */
export function StoryCard({ page, item }: { page: ItemPage; item: LibraryItem }) {
  const today = useToday()
  const action = useAction()
  const [asked, setAsked] = useState<StoryStep | null>(null)
  const { data, failed, reload } = page.story
  if (!data && !failed) return null
  const events = data?.state === 'ready' ? data.value : []
  const steps = storySteps(item, events, createdDay(item.created_at))

  const close = () => {
    action.say(null)
    setAsked(null)
  }
  return (
    <Card>
      <CardHead title="Its story" />
      {data ? (
        <View>
          {steps.map((step, at) => (
            <Step
              key={step.key}
              step={step}
              today={today}
              last={at === steps.length - 1}
              onHold={() => setAsked(step)}
            />
          ))}
        </View>
      ) : (
        <LoadError compact title="Couldn't load its story" onRetry={reload} />
      )}
      {events.length > 0 && <Soft text="Hold a step to take it out if it was a slip." size={13} />}
      <Dialog
        visible={asked !== null}
        title="Take this out of its story?"
        text={
          asked
            ? `“${asked.sentence}” on ${friendlyDay(asked.day, today)} comes out of the history. Where it is on your shelf now stays the same.`
            : undefined
        }
        cancel="Keep it"
        action="Take it out"
        danger
        busy={action.busy !== null}
        error={action.error}
        onClose={close}
        onAction={() =>
          asked?.event &&
          void action.run('remove', () => removeEvent(asked.key), {
            failed: 'Could not take that out. Check your connection and try again.',
            close,
          })
        }
      />
    </Card>
  )
}

type StepProps = { step: StoryStep; today: string; last: boolean; onHold: () => void }

function Step({ step, today, last, onHold }: StepProps) {
  const look = useNotebook()
  const { icon, color } = STATUS_META[step.to]
  return (
    <Pressable
      disabled={!step.event}
      delayLongPress={350}
      onLongPress={() => {
        bump()
        onHold()
      }}
      style={styles.step}
    >
      <View aria-hidden style={styles.line}>
        <View
          style={[styles.circle, { backgroundColor: look.sheet, borderColor: last ? look.amber : look.lineStrong }]}
        >
          <Icon name={icon} size={14} color={color} />
        </View>
        {!last && <View style={[styles.thread, { backgroundColor: look.line }]} />}
      </View>
      <View style={styles.words}>
        <Text style={face(look, 'bold', 14.5, { lineHeight: 20 })}>{step.sentence}</Text>
        <Soft text={friendlyDay(step.day, today)} size={13} />
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  step: { flexDirection: 'row', gap: 12 },
  line: { alignItems: 'center' },
  circle: { width: 28, height: 28, alignItems: 'center', justifyContent: 'center', borderWidth: 1.5, borderRadius: 14 },
  thread: { width: 1.5, flex: 1 },
  words: { flex: 1, paddingTop: 2, paddingBottom: 14 },
})
