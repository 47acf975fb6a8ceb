import { useState } from 'react'
import { ActivityIndicator, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import type { useTermsGate } from '@/features/safety/terms-gate'
import { Icon } from '@/ui/icon'
import { Sheet, SheetBody, toast } from '@/ui/motion-kit'
import { Pressable } from '@/ui/pressable'
import { RowError, SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import type { ChatMessage } from '../thread/chat-message'
import { type ForwardTarget, loadForwardTargets, makeForwarding } from './forward-store'

type Props = {
  /** What is passed on; null while the sheet is closed. */
  message: ChatMessage | null
  /** The chat that it stands in. */
  from: string
  /** Sends through the guidelines. */
  send: Send
  onClose: () => void
}

type Send = ReturnType<typeof useTermsGate>['send']

/** Passes a message on to other chats. */
export function ForwardSheet({ message, from, send, onClose }: Props) {
  const { height } = useWindowDimensions()
  const [done, setDone] = useState<ReadonlySet<string>>(new Set())
  return (
    <Sheet bare visible={message !== null} onClose={onClose}>
      <SheetBody maxHeight={height * 0.72}>
        {message && (
          <Targets
            key={message.id}
            message={message}
            from={from}
            send={send}
            done={done}
            onDone={(way) => setDone((all) => new Set([...all, way]))}
          />
        )}
      </SheetBody>
    </Sheet>
  )
}

type TargetsProps = {
  message: ChatMessage
  from: string
  send: Send
  /** What went where. The sheet may have been closed and opened again meanwhile. */
  done: ReadonlySet<string>
  onDone: (way: string) => void
}

function Targets({ message, from, send, done, onDone }: TargetsProps) {
  const look = useNotebook()
  const uid = useUserId()
  const load = useLoad(`forward:${uid}`, loadForwardTargets, ['conversation_members', 'circle_members'])
  const action = useAction({ perKey: true, form: `forward ${message.id}` })
  const [forward] = useState(() => makeForwarding(uid, message))
  const wayTo = (target: ForwardTarget) => `${target.id} ${message.id} ${message.content}`
  const targets = load.data?.state === 'ready' ? load.data.value.filter(({ id }) => id !== from) : []

  const passOn = (target: ForwardTarget) =>
    action.run(target.id, () => send(() => forward(message.content, target)), {
      failed: "Couldn't forward",
      after: () => {
        onDone(wayTo(target))
        toast.show({ text: `Forwarded to ${target.label}`, ms: 1800 })
      },
    })
  return (
    <>
      <SheetTitle text="Forward to…" />
      <View style={styles.list}>
        {load.loading && <ActivityIndicator color={look.inkSoft} style={styles.waiting} />}
        {load.failed && <LoadError compact title="Couldn't load your chats" onRetry={load.reload} />}
        {load.data && targets.length === 0 && <Soft text="No other chats to forward to." />}
        {targets.map((target) => (
          <Target
            key={target.id}
            target={target}
            state={done.has(wayTo(target)) ? 'done' : action.isBusy(target.id) ? 'busy' : 'open'}
            error={action.errorOf(target.id)}
            onPress={() => passOn(target)}
          />
        ))}
      </View>
    </>
  )
}

type TargetProps = { target: ForwardTarget; state: 'open' | 'busy' | 'done'; error: string | null; onPress: () => void }

function Target({ target: { kind, label }, state, error, onPress }: TargetProps) {
  const look = useNotebook()
  return (
    <>
      <Pressable
        role="button"
        aria-label={state === 'done' ? `Forwarded to ${label}` : `Forward to ${label}`}
        aria-busy={state === 'busy'}
        disabled={state !== 'open'}
        onPress={onPress}
        style={({ pressed }) => [styles.row, (pressed || state === 'done') && styles.dim]}
      >
        <View style={[styles.circle, { backgroundColor: look.isNight ? look.raised : look.amberTint }]}>
          <Icon name={kind === 'circle' ? 'people' : 'person'} size={18} color={look.amberText} />
        </View>
        <Text numberOfLines={1} style={face(look, 'regular', 15.5, styles.label)}>
          {label}
        </Text>
        {state === 'busy' && <ActivityIndicator size="small" color={look.inkSoft} />}
        {state === 'done' && <Icon name="checkmark" size={20} color={look.green} />}
      </Pressable>
      <RowError text={error} />
    </>
  )
}

const styles = StyleSheet.create({
  list: { marginTop: 10 },
  waiting: { marginVertical: 24 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 56 },
  dim: { opacity: 0.55 },
  circle: { width: 38, height: 38, borderRadius: 19, alignItems: 'center', justifyContent: 'center' },
  label: { flex: 1, lineHeight: 21 },
})
