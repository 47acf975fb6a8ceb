import { StyleSheet } from 'react-native'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { PrintedButton } from '@/ui/notebook-kit'
import { Field, SectionLabel, SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { INVITE_WORDS, usernameIn } from '../pact-words'
import { invitePact } from '../pacts-store'
import { useDirectChats } from './direct-chats'
import { OlderStart } from './older-start'
import { ActionBox, ChatChoice, TitleBox } from './start-fields'
import { needsAction, needsTitle, type StartForm } from './use-start-form'

export type StartProps = {
  uid: string
  today: string
  form: StartForm
  onClose: () => void
}

/** Begins a pact. On a server of the older kind it begins at once, in a chat. */
export const StartPactSheet = ({ visible, older, ...start }: StartProps & { visible: boolean; older: boolean }) => (
  <Sheet bare visible={visible} onClose={start.onClose}>
    {older ? <OlderStart {...start} /> : <AskForPact {...start} />}
  </Sheet>
)

function AskForPact({ uid, today, form, onClose }: StartProps) {
  const { title, action: deed, username } = form
  const chats = useDirectChats(uid, form.chat)
  const chat = chats.chosen?.id ?? null
  const action = useAction({ form: form.key })

  const send = () => {
    const write = async () => {
      const needs = needsAction(form) ?? needsTitle(form) ?? needsPartner(username, chat)
      if (needs) return needs
      const pact = { title, action: deed, username, conversationId: chat, today }
      const asked = await form.send((_, id) => invitePact({ id, ...pact }))
      return asked.ok || INVITE_WORDS[asked.why]
    }
    return action.run('start', write, { close: onClose })
  }

  return (
    <SheetBody
      error={action.error}
      foot={
        <PrintedButton
          label="Send the invite"
          loading={action.busy !== null}
          disabled={chats.chosen === undefined}
          onPress={send}
        />
      }
    >
      <SheetTitle text="Start a pact" />
      <Soft
        text="Just the two of you. It begins when they say yes, counts the days you both do it, and resets on a day either of you misses without skipping."
        style={styles.intro}
      />
      <ActionBox form={form} />
      <TitleBox form={form} />
      <Field
        label="Their username"
        placeholder="@username"
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="off"
        maxLength={31}
        value={username}
        onChangeText={(username) => form.write({ username })}
      />
      <ChatChoice canUnpick chats={chats} form={form} label={<SectionLabel text="Or from a chat you already have" />} />
    </SheetBody>
  )
}

function needsPartner(username: string, chat: string | null): string | null {
  if (!username.trim()) return chat ? null : 'Type their username, or pick a chat you already have.'
  return usernameIn(username) ? null : 'A username is 3 to 30 letters, numbers or underscores.'
}

const styles = StyleSheet.create({
  intro: { marginTop: 6, marginBottom: 16 },
})
