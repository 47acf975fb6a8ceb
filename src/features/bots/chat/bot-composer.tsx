/*
 * Draws the writing field of a chat with a bot and decides what stands above it: the message being
 * changed, the one being answered, the commands or the quick replies. The words, the reply and the
 * change live in the composer inside `writing`. Kept here are only whether the command list was
 * opened by its button and whose quick replies were put away. What shows follows from these on
 * each render, so nothing has to be kept in step by hand. Typed words leave through `send`, a
 * picked reply or command through `sendGiven` or `send`.
 */
import { useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { AboutBar } from '@/ui/chat/about-bar'
import { useComposing } from '@/ui/chat/use-composer'
import { tap } from '@/ui/haptics'
import { Chip } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Composer, ComposerButton, SendButton } from '@/ui/screen-kit'
import { useRoomFor } from '@/ui/use-room'
import type { BotCommand } from '../records'
import { type ActiveKeyboard, commandsFor, previewOf } from './talk-rules'
import type { Writing } from './use-writing'

/**
 * Counted in characters, since it becomes the field's maxLength.
 */
const MAX_WORDS = 4096

/** Commands and quick replies are at most so high. With less room above the keyboard, the last messages stay in view. */
const LIST = { roomy: 220, tight: 116, from: 560 }

type Props = {
  /** The bot's. */
  name: string
  /**
   * Holds the composer with the words, and the two ways to send: `send` for what is in the field,
   * `sendGiven` for words handed to it.
   */
  writing: Writing
  /** What went wrong last. Writing on takes it away. */
  problem: string | null
  say: (problem: string | null) => void
  /**
   * When empty, the "/" button stays away and typing a slash opens nothing.
   */
  commands: readonly BotCommand[]
  keyboard: ActiveKeyboard | null
}

/** Where one writes to a bot, with its commands and quick replies. */
export function BotComposer({ name, writing, problem, say, commands, keyboard }: Props) {
  const { composer, isBusy, send, sendGiven } = writing
  const { text, replyTo, editing, isGoing, isSaving, input } = useComposing(composer)
  // Set by the "/" button alone. A list that typing opens follows from the words and leaves this
  // false.
  const [isOpen, setOpen] = useState(false)
  /** Whose quick replies the person has put away. */
  const [hiddenFor, setHiddenFor] = useState<string | null>(null)

  // Null while a message is being changed, so that one starting with "/" opens no list. Nothing
  // found differs from no command at all: "/x" without a match gives an empty list, which still
  // counts as typed below and keeps the quick replies out of the way.
  const typed = editing ? null : commandsFor(commands, text)
  const hasCommands = commands.length > 0 && !editing
  const isFound = !!typed && typed.length > 0
  const isListing = hasCommands && (isOpen || isFound)
  const hasReplies = !!keyboard && !editing
  // Commands and quick replies don't show together; commands win. What is put away is remembered
  // by message id, so the keyboard of another message shows without a press.
  const seesReplies = hasReplies && hiddenFor !== keyboard.messageId && !isListing && !(hasCommands && typed)
  // Any of the three locks the chips, the commands and the send button, so that a second press
  // can't send again meanwhile.
  const isSending = isBusy || isGoing || isSaving
  const maxHeight = useRoomFor(LIST.from) ? LIST.roomy : LIST.tight

  // They don't come back once the change is done.
  if (editing && isOpen) setOpen(false)

  // With "/he" in the field the list follows from the words, so turning `isOpen` off wouldn't
  // close it; the field has to be emptied too. Words that found no command are left as they are.
  const closeCommands = () => {
    setOpen(false)
    // Typing had opened them.
    if (isFound) composer.write('')
  }
  // Showing the replies also closes an open command list, which would otherwise keep them hidden.
  // `keyboard` can't be null where `seesReplies` is true.
  const toggleReplies = () => {
    setHiddenFor(seesReplies ? keyboard.messageId : null)
    if (isListing) closeCommands()
  }
  // Opened by the button, the list sends its command past the field, and a draft there stays.
  // After typing "/he", a pick of "help" replaces the field's words with "/help" and sends those.
  const give = (command: string) => {
    setOpen(false)
    // What was typed of it leaves the field with it.
    if (!typed) return void sendGiven(`/${command}`)
    // The write has to come first: `send` is handed no words and goes by what the composer holds.
    composer.write(`/${command}`)
    void send()
  }
  // Takes the problem away as well, so that the error of a save that failed doesn't stay below a
  // field that no longer changes anything.
  const stopEditing = () => {
    say(null)
    composer.edit(null)
  }

  // Parts that don't apply are false or null, which React leaves out. The keys keep the others
  // apart as parts come and go.
  const above = [
    editing && (
      <AboutBar
        key="edit"
        icon="pencil"
        title="Changing your message"
        line={previewOf(editing)}
        close="Stop changing it"
        isGoing={isSaving}
        onClose={stopEditing}
      />
    ),
    replyTo && (
      <AboutBar
        key="reply"
        title={`Replying to ${replyTo.fromBot ? name : 'your message'}`}
        line={previewOf(replyTo)}
        close="Stop replying"
        onClose={() => composer.reply(null)}
      />
    ),
    isListing && (
      <Commands
        key="commands"
        commands={isFound ? typed : commands}
        disabled={isSending}
        maxHeight={maxHeight}
        onPick={give}
      />
    ),
    seesReplies && (
      <ScrollView key="replies" keyboardShouldPersistTaps="handled" style={[styles.list, { maxHeight }]}>
        {keyboard.rows.map((row, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a row is its place
          <View key={at} style={styles.replies}>
            {row.map((label, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two may read the same
              <Chip key={place} label={label} disabled={isSending} onPress={() => void sendGiven(label)} />
            ))}
          </View>
        ))}
      </ScrollView>
    ),
  ]
  // An empty placeholder from the bot falls back to the standing words too, hence `||` and not
  // `??`.
  const hint = editing ? 'Change your message' : keyboard?.placeholder || 'Write to the bot'
  return (
    <Composer
      entersSend
      input={input}
      value={text}
      onChangeText={(words) => {
        if (problem) say(null)
        composer.type(words)
      }}
      maxLength={MAX_WORDS}
      placeholder={hint}
      above={above}
      shrinks
      error={problem}
      start={
        (hasCommands || hasReplies) && (
          <View style={styles.buttons}>
            {hasCommands && (
              <ComposerButton
                sign="/"
                label={isListing ? "Hide the bot's commands" : "The bot's commands"}
                onPress={isListing ? closeCommands : () => setOpen(true)}
              />
            )}
            {hasReplies && (
              <ComposerButton
                icon={seesReplies ? 'chevron-down' : 'apps-outline'}
                label={seesReplies ? 'Hide quick replies' : 'Show quick replies'}
                onPress={toggleReplies}
              />
            )}
          </View>
        )
      }
      end={
        <SendButton
          label={editing ? 'Save the change' : 'Send'}
          icon={editing ? 'checkmark' : 'arrow-up'}
          busy={isSending}
          disabled={text.trim() === ''}
          onPress={() => void send()}
        />
      }
      sending={isSending && !editing}
      onSend={() => void send()}
      onEnterMeanwhile={composer.enter}
    />
  )
}

type CommandsProps = {
  commands: readonly BotCommand[]
  disabled: boolean
  maxHeight: number
  /**
   * Gets the name without its slash; the receiver puts that in front.
   */
  onPick: (command: string) => void
}

/**
 * Lists what it is given without filtering. Names serve as keys, so they have to differ within one
 * bot.
 */
function Commands({ commands, disabled, maxHeight, onPick }: CommandsProps) {
  const look = useNotebook()
  return (
    <ScrollView keyboardShouldPersistTaps="handled" style={[styles.list, { maxHeight }]}>
      {commands.map(({ command, description }) => (
        <Pressable
          key={command}
          role="button"
          aria-label={`/${command}: ${description}`}
          disabled={disabled}
          onPress={() => {
            tap()
            onPick(command)
          }}
          style={({ pressed }) => [styles.command, disabled && styles.off, pressed && { backgroundColor: look.raised }]}
        >
          <Text style={face(look, 'bold', 14.5, { lineHeight: 20 })}>{`/${command}`}</Text>
          <Text numberOfLines={2} style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
            {description}
          </Text>
        </Pressable>
      ))}
    </ScrollView>
  )
}

/**
 * The lists reach 12 further out on both sides, and the replies pad by the same 12 to bring their
 * chips back in line. Change both together.
 */
const styles = StyleSheet.create({
  list: { flexGrow: 0, marginHorizontal: -12 },
  command: { minHeight: 44, justifyContent: 'center', paddingHorizontal: 18, paddingVertical: 6 },
  off: { opacity: 0.5 },
  replies: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: 6,
    padding: 4,
    paddingHorizontal: 12,
  },
  buttons: { flexDirection: 'row', marginHorizontal: -4 },
})
