import { StyleSheet } from 'react-native'
import { SheetBody } from '@/ui/motion-kit'
import { PrintedButton } from '@/ui/notebook-kit'
import { SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { startOlderPact } from '../older-server'
import { INVITE_WORDS } from '../pact-words'
import { useDirectChats } from './direct-chats'
import { ActionBox, ChatChoice, TitleBox } from './start-fields'
import type { StartProps } from './start-sheet'
import { needsAction, needsTitle } from './use-start-form'

/** Where a pact needs no yes: it is with whom one has a chat, and begins at once. */
export function OlderStart({ uid, form, onClose }: StartProps) {
  const chats = useDirectChats(uid, form.chat)
  const action = useAction({ form: form.key })
  const start = () => {
    const write = async () => {
      const { title, action: deed } = form
      const { chosen } = chats
      if (!chosen) return 'Pick who this pact is with.'
      const needs = needsTitle(form) ?? needsAction(form)
      return needs ?? (await form.send(() => startOlderPact(chosen.id, title, deed))).ok
    }
    return action.run('start', write, { failed: INVITE_WORDS.failed, close: onClose })
  }
  return (
    <SheetBody
      error={action.error}
      foot={
        <PrintedButton
          label="Start it"
          loading={action.busy !== null}
          disabled={chats.chosen === undefined}
          onPress={start}
        />
      }
    >
      <SheetTitle text="Start a pact" />
      <Soft text="It only advances on days you both log it. Pick who it is with." style={styles.intro} />
      <ChatChoice
        chats={chats}
        form={form}
        none={<Soft text="You need a direct chat with someone first. Start one from Chats, then come back." />}
      />
      <TitleBox form={form} />
      <ActionBox form={form} />
    </SheetBody>
  )
}

const styles = StyleSheet.create({ intro: { marginTop: 6, marginBottom: 16 } })
