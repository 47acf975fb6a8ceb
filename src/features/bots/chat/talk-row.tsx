/*
 * Draws one message: its bubble with quote, media, words and time, and below it the bot's buttons.
 * A swipe answers, a long press hands the message to the parent, and a button goes through the
 * shared `presses`. The row keeps no state of its own, so what it shows follows from its props.
 */
import { StyleSheet, View } from 'react-native'
import { momentWords } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Bubble, Quote } from '@/ui/chat/bubble'
import { SwipeToReply } from '@/ui/chat/swipe-to-reply'
import { Chip } from '@/ui/notebook-kit'
import type { BotMessage } from '../records'
import { Media } from './media'
import { previewOf } from './talk-rules'
import type { Presses } from './use-presses'

type Props = {
  message: BotMessage
  /** The message that it answers, where it is still among the others. */
  quoted: BotMessage | undefined
  /** The bot's. */
  name: string
  /** On its way. */
  isGoing: boolean
  /**
   * The day that `momentWords` sets the message's time against.
   */
  today: string
  presses: Presses
  /** Missing where nothing can be answered. */
  onReply?: (message: BotMessage) => void
  /**
   * Called for a long press, also where `onReply` is missing.
   */
  onHold: (message: BotMessage) => void
}

/** One message of a chat with a bot, with the buttons below it. */
export function TalkRow({ message, quoted, name, isGoing, today, presses, onReply, onHold }: Props) {
  const look = useNotebook()
  const { id, fromBot, body, media, buttons, replyTo, createdAt, editedAt, deletedAt } = message
  // Leaves before everything else, so a deleted message shows no quote, media or buttons and can't
  // be swiped or held.
  if (deletedAt)
    return (
      <Bubble own={!fromBot} style={{ ...styles.deleted, borderColor: look.lineStrong }}>
        <Text style={face(look, 'regular', 14.5, { ...styles.italic, color: look.inkSoft, lineHeight: 20 })}>
          Message deleted
        </Text>
      </Bubble>
    )
  // Named by whose message this is; the quote names the author of the quoted one separately. If
  // that one isn't among the loaded messages, the quote reads "An earlier message" without words.
  const by = fromBot ? name : 'You'
  // The bubble takes its photo form only without a quote, as a quote would stand above the
  // picture.
  const isPhoto = media?.kind === 'photo'
  // Sets the time in by the same 9 as the caption. For other messages it is false, which a style
  // list skips.
  const besidePhoto = isPhoto && { marginHorizontal: 9 }
  return (
    <>
      <SwipeToReply
        own={!fromBot}
        disabled={isGoing}
        onReply={onReply && (() => onReply(message))}
        onLongPress={() => onHold(message)}
      >
        <Bubble own={!fromBot} by={by} photo={isPhoto && !replyTo} faint={isGoing}>
          {replyTo && (
            <Quote
              name={quoted ? (quoted.fromBot ? name : 'You') : 'An earlier message'}
              text={quoted ? previewOf(quoted) : ''}
              by={by}
            />
          )}
          {media && <Media key={id} media={media} body={body} />}
          {body !== '' && (
            <Text style={face(look, 'regular', 15, { lineHeight: 21, ...(isPhoto && styles.caption) })}>{body}</Text>
          )}
          <Text style={[face(look, 'regular', 11, { ...styles.meta, color: look.inkSoft }), besidePhoto]}>
            {`${editedAt ? 'edited ' : ''}${momentWords(createdAt, today)}`}
          </Text>
        </Bubble>
      </SwipeToReply>
      {buttons.map((row, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a row is its place
        <View key={at} style={styles.buttons}>
          {row.map(({ text, data }, place) => {
            // Made of message and data, not of the button's place, so two buttons of one message
            // with equal data stand for the same press.
            const press = { messageId: id, data }
            return (
              <Chip
                // biome-ignore lint/suspicious/noArrayIndexKey: two buttons may be the same
                key={place}
                label={text}
                disabled={presses.isPressed(press)}
                onPress={() => void presses.press(press)}
              />
            )
          })}
        </View>
      ))}
    </>
  )
}

/**
 * The caption's 214 is the photo's width of 232 in the media styles less a margin of 9 on both
 * sides, so the three numbers move together.
 */
const styles = StyleSheet.create({
  deleted: { backgroundColor: 'transparent', borderWidth: 1, borderStyle: 'dashed' },
  italic: { fontStyle: 'italic' },
  // As wide as the photo above it.
  caption: { maxWidth: 214, marginTop: 6, marginHorizontal: 9 },
  meta: { alignSelf: 'flex-end', marginTop: 3, lineHeight: 15 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 6, maxWidth: '92%', marginTop: 6 },
})
