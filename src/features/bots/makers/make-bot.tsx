/*
 * Offers a button that opens a form, and makes a bot from what is typed there. The fields live in
 * a draft kept under the person's id, so closing the form doesn't touch them. On sending,
 * draft.save hands the fields and an id to write, which calls createBot through send and passes a
 * new token up with onToken. The token isn't shown here: the page holds it and gives it a card of
 * its own.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { useUserId } from '@/core/session/session'
import { ButtonRow } from '@/ui/foot'
import { Gliding } from '@/ui/motion-kit'
import { Card, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, TextBox, useAction } from '@/ui/screen-kit'
import { BOT_REFUSALS } from '../refusals'
import { CardTitle } from './card-title'
import type { Bot } from './maker-records'
import { MOST_BOTS } from './maker-rules'
import { createBot, type NewBot, type Send, type Token } from './makers-store'

const EMPTY: NewBot = { username: '', name: '', description: '' }

type Props = { bots: Bot[]; send: Send; onToken: (token: Token) => void }

/**
 * A button that becomes the form for a new bot. What is typed stays while it is closed, and an open form stays when the last
 * bot that one may have is there: its answer may have got lost, and the next try brings the token.
 */
export function MakeBot({ bots, send, onToken }: Props) {
  const uid = useUserId()
  const key = `wendlow:bot:draft:${uid}`
  const draft = useDraft(key, EMPTY, 'bots', null)
  const [isOpen, setOpen] = useState(false)
  const { run, busy, error, say } = useAction({ form: key, shown: isOpen, close: () => setOpen(false) })
  const { username, name, description } = draft.value
  // Spaces alone count as empty: a name of "  " keeps the button disabled. The description is left
  // out because it is optional.
  const isEmpty = username.trim() === '' || name.trim() === ''
  const change = (part: Partial<NewBot>) => {
    say(null)
    draft.change(part)
  }

  const make = () => {
    // Uses the fields and the id that draft.save passes in, not those of the render, so that what
    // is sent and its id belong together.
    const write = async (sent: NewBot, id: string) => {
      const made = await send(() => createBot(id, sent))
      // Has to happen here, where the answer is at hand: close below gets no token. Any other
      // state is returned as it came, for run to deal with.
      if (made.state === 'ready') onToken(made.value)
      return made
    }
    void run('make', () => draft.save(write), {
      failed: { ...BOT_REFUSALS, otherwise: "Couldn't make the bot. Try again." },
      close: () => setOpen(false),
    })
  }

  if (!isOpen) {
    // Asked only while the form is closed: with four bots the button shows, with five it is gone,
    // but a form already open stays.
    if (bots.length >= MOST_BOTS) return null
    return (
      <Gliding style={styles.button}>
        <QuietButton label="Make a bot" icon="add" onPress={() => setOpen(true)} />
      </Gliding>
    )
  }
  return (
    <Card style={styles.card}>
      <CardTitle text="Make a bot" />
      <TextBox
        value={username}
        onChangeText={(text) => change({ username: text })}
        placeholder="its_name_bot"
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="off"
        maxLength={30}
      />
      <TextBox value={name} onChangeText={(text) => change({ name: text })} placeholder="Display name" maxLength={40} />
      <TextBox
        multiline
        value={description}
        onChangeText={(text) => change({ description: text })}
        placeholder="What it does (optional)"
        maxLength={300}
      />
      <ErrorLine text={error} />
      <ButtonRow>
        <QuietButton
          label="Cancel"
          disabled={busy !== null}
          onPress={() => {
            // Clears the message but not the draft: whoever opens the form again finds their words
            // without the old error.
            say(null)
            setOpen(false)
          }}
        />
        <PrintedButton small label="Make it" disabled={isEmpty} loading={busy !== null} onPress={make} />
      </ButtonRow>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  button: { alignSelf: 'flex-start', marginBottom: 14 },
})
