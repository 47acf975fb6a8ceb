import { useEffect, useRef } from 'react'
import { type GestureResponderEvent, StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { within } from '@/core/cut-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'
import { mostPicked, type Poll } from './poll-rules'
import type { PollState } from './use-poll'

/** When and where a finger is. On a phone the event itself is emptied once it has been told. */
const touchOf = ({ timeStamp, nativeEvent }: GestureResponderEvent) => ({ at: timeStamp, x: nativeEvent.pageX })
type Touch = ReturnType<typeof touchOf>

/**
 * In the chat, a message that is held shows what can be done with it, and one that is drawn aside is answered: neither is a
 * vote. A key has no place.
 */
const isMore = (began: Touch, ended: Touch): boolean => ended.at - began.at >= 300 || Math.abs(ended.x - began.x) >= 16

type Props = {
  poll: Poll
  state: PollState
  /** It is just being closed. */
  isClosing?: boolean
  /** On the list of polls: also who picked what. */
  listed?: boolean
}

/** What a poll lets one choose from, with the counts as far as they are told. */
export function PollOptions({ poll, state, isClosing = false, listed = false }: Props) {
  const { open, results, myVote } = state
  const votes = results?.shown ? results.votes : null
  const sum = votes?.reduce<number>((all, count) => all + (count ?? 0), 0) ?? 0
  const most = !open && votes ? mostPicked(votes) : []
  return poll.options.map((label, at) => {
    const count = votes && (votes[at] ?? 0)
    return (
      <Option
        // biome-ignore lint/suspicious/noArrayIndexKey: an option is known by its place, and its words never change
        key={at}
        label={label}
        picked={myVote === at}
        count={count}
        part={count && sum > 0 ? Math.round((100 * count) / sum) : 0}
        most={most.includes(at)}
        voters={listed ? (results?.shown && results.voters[at]) || [] : null}
        disabled={!open || isClosing}
        onPress={() => state.vote(at)}
      />
    )
  })
}

type OptionProps = {
  label: string
  picked: boolean
  count: number | null
  /** Of a hundred. */
  part: number
  most: boolean
  /** Null in the chat, where there is no room for them. */
  voters: string[] | null
  disabled: boolean
  onPress: () => void
}

function Option({ label, picked, count, part, most, voters, disabled, onPress }: OptionProps) {
  const look = useNotebook()
  // Null for a press that is no touch, as a screen reader's.
  const touch = useRef<Touch | null>(null)
  const press = (event: GestureResponderEvent) => {
    const began = touch.current
    touch.current = null
    if (voters || !began || !isMore(began, touchOf(event))) onPress()
  }
  const votes = count === null ? '' : `, ${count} ${count === 1 ? 'vote' : 'votes'}`
  const said = `${label}${picked ? ', your vote' : ''}${votes}`
  return (
    <Pressable
      role="button"
      aria-label={[said, most && 'most picked', ...(voters ?? [])].filter(Boolean).join(', ')}
      aria-selected={picked}
      aria-disabled={disabled}
      disabled={disabled}
      onPressIn={(event) => {
        touch.current = touchOf(event)
      }}
      onPress={press}
      style={({ pressed }) => [
        styles.option,
        { borderColor: picked ? look.amber : look.lineStrong, backgroundColor: look.sheet },
        pressed && styles.pressed,
      ]}
    >
      <Bar part={part} color={picked ? `${look.amber}33` : look.raised} />
      {voters && (
        <Icon
          name={picked ? 'radio-button-on' : 'radio-button-off'}
          size={18}
          color={picked ? look.amber : look.inkFaint}
        />
      )}
      <View style={styles.words}>
        <Text style={face(look, picked ? 'bold' : 'medium', 14.5, { lineHeight: 20 })}>
          {picked && !voters ? `${label} · ✓ you` : label}
        </Text>
        {most && <Text style={face(look, 'semibold', 12, { color: look.amberText, lineHeight: 16 })}>Most picked</Text>}
        {!!voters?.length && (
          <Text style={face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 17 })}>
            {voters.map(within).join(', ')}
          </Text>
        )}
      </View>
      {count !== null && (
        <Text style={face(look, 'semibold', 14, { color: look.inkSoft, lineHeight: 20 })}>{count}</Text>
      )}
    </Pressable>
  )
}

function Bar({ part, color }: { part: number; color: string }) {
  const shown = useSharedValue(part)
  useEffect(() => {
    shown.set(withTiming(part, timing(DUR.base, EASE.out)))
  }, [part, shown])
  const width = useAnimatedStyle(() => ({ width: `${shown.get()}%` }))
  return <Animated.View style={[styles.bar, { backgroundColor: color }, width]} />
}

const styles = StyleSheet.create({
  option: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderWidth: 1.5,
    borderRadius: 12,
    overflow: 'hidden',
  },
  pressed: { opacity: 0.7 },
  words: { flex: 1 },
  bar: { position: 'absolute', left: 0, top: 0, bottom: 0 },
})
