import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import type { Answer } from '@/core/data/answer'
import type { Load } from '@/core/data/use-load'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { toast } from '@/ui/motion-kit'
import { type Action, LinkText, RowError, SectionLabel, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { StillRows } from '@/ui/still-rows'
import type { ScheduledItem } from './reminders-store'
import { cancelItem, setItem } from './set-item'
import { timeProblem, whenLabel } from './time-rules'

export type Items = Load<Exclude<Answer<ScheduledItem[]>, { state: 'failed' }>>

const WORD = { message: 'Sends', remind_circle: 'Circle reminder', remind_me: 'Reminder' }

type Props = { uid: string; items: Items; cancelling: Action }

/** What is still to go out, or couldn't. */
export function WaitingList({ uid, items, cancelling }: Props) {
  const look = useNotebook()
  const known = items.data?.state === 'ready' ? items.data.value : null
  // That nothing waited before tells nothing of now.
  const list = items.failed && known?.length === 0 ? null : known
  return (
    <View>
      <SectionLabel text="Waiting" />
      {list ? (
        <View style={styles.list}>
          <StillRows empty={<Soft text="Nothing waiting." />}>
            {list.map((item) => (
              <Row key={item.id} uid={uid} item={item} cancelling={cancelling} onCancelled={items.reload} />
            ))}
          </StillRows>
        </View>
      ) : items.failed ? (
        <LoadError compact title="Couldn't load what's waiting" onRetry={items.reload} />
      ) : (
        <ActivityIndicator color={look.inkSoft} style={styles.loading} />
      )}
    </View>
  )
}

type RowProps = { uid: string; item: ScheduledItem; cancelling: Action; onCancelled: () => unknown }

function Row({ uid, item, cancelling, onCancelled }: RowProps) {
  const look = useNotebook()
  const now = new Date(useNow())
  const { id, kind, body, fireAt, status } = item
  const isRefused = status === 'refused'
  // Words that couldn't be sent stand nowhere else.
  const [isWhole, setWhole] = useState(false)
  const cancel = () =>
    cancelling.run(id, () => cancelItem(uid, id), {
      failed: {
        'schedule:gone_out': 'That has gone out already.',
        otherwise: "Couldn't cancel that. Try again.",
      },
      feel: 'tap',
      after: () => {
        // A message for later has left its field.
        const at = new Date(fireAt)
        const undo = () => setItem(uid, { ...item, at })
        toast.show({ text: 'Cancelled.', undo: timeProblem(at, new Date()) ? undefined : undo })
        return onCancelled()
      },
    })
  return (
    <View>
      <View style={styles.row}>
        <View style={styles.words}>
          <Text
            selectable={isWhole}
            numberOfLines={isWhole ? undefined : 1}
            onPress={() => setWhole(true)}
            style={face(look, 'semibold', 15, { lineHeight: 21 })}
          >
            {body}
          </Text>
          <Text style={face(look, 'regular', 13.5, { color: isRefused ? look.danger : look.inkSoft, lineHeight: 19 })}>
            {isRefused ? "Couldn't be sent" : `${WORD[kind]} ${whenLabel(new Date(fireAt), now)}`}
          </Text>
        </View>
        {!isRefused &&
          (cancelling.isBusy(id) ? (
            <ActivityIndicator size="small" color={look.inkSoft} />
          ) : (
            <LinkText
              label="Cancel"
              spoken={`Cancel ${body}`}
              tone="quiet"
              onPress={() => void cancel()}
              style={styles.cancel}
            />
          ))}
      </View>
      <RowError text={cancelling.errorOf(id)} />
    </View>
  )
}

const styles = StyleSheet.create({
  list: { gap: 12 },
  loading: { alignSelf: 'flex-start', marginVertical: 10 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  words: { flex: 1, gap: 1 },
  cancel: { alignSelf: 'center' },
})
