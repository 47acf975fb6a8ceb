import { ActivityIndicator, StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ButtonRow } from '@/ui/foot'
import { Sheet } from '@/ui/motion-kit'
import { Pressable } from '@/ui/pressable'
import { LinkText, SheetTitle, TextBox } from '@/ui/screen-kit'
import { DELETE_PHRASE, FAILURE_TEXT } from './deletion-rules'
import type { Deletion } from './use-deletion'

/** What leaving means, and the phrase that confirms it. */
export function DeleteAccountSheet({ deletion }: { deletion: Deletion }) {
  const look = useNotebook()
  const { open, close, typed, type, busy, failure } = deletion
  const words = face(look, 'regular', 15, { ...styles.words, color: look.inkSoft })
  return (
    <Sheet
      visible={open}
      onClose={close}
      error={failure && FAILURE_TEXT[failure]}
      foot={
        <>
          {failure === 'reauth' && <LinkText label="Sign in again" onPress={deletion.signInAgain} />}
          <Actions deletion={deletion} />
        </>
      }
    >
      <SheetTitle text="Delete your account" />
      <Text style={words}>
        This removes your account and everything you made in Wendlow: your journal and its photos, check ins, habits,
        your own plans, health numbers, library, letters and messages. It cannot be undone.
      </Text>
      <Text style={words}>
        Circles, plans and team goals that other people are part of stay open for them. The person who has been there
        longest looks after each one.
      </Text>
      <Text style={face(look, 'medium', 13, styles.label)}>Type "{DELETE_PHRASE}" to confirm</Text>
      <TextBox
        aria-label={`Type "${DELETE_PHRASE}" to confirm`}
        value={typed}
        onChangeText={type}
        placeholder={DELETE_PHRASE}
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="off"
        editable={!busy}
      />
    </Sheet>
  )
}

function Actions({ deletion: { close, remove, canRemove, busy } }: { deletion: Deletion }) {
  const look = useNotebook()
  const ink = canRemove || busy ? look.danger : look.inkFaint
  return (
    <ButtonRow>
      <LinkText label="Keep my account" tone="quiet" disabled={busy} onPress={close} />
      <Pressable
        role="button"
        aria-busy={busy}
        aria-disabled={!canRemove}
        disabled={!canRemove}
        onPress={remove}
        style={({ pressed }) => [
          styles.delete,
          { borderColor: canRemove || busy ? look.danger : look.lineStrong },
          pressed && styles.pressed,
        ]}
      >
        <Text style={face(look, 'semibold', 15, { color: ink, lineHeight: 20, opacity: busy ? 0 : 1 })}>
          Delete forever
        </Text>
        {busy && <ActivityIndicator size="small" color={look.danger} style={StyleSheet.absoluteFill} />}
      </Pressable>
    </ButtonRow>
  )
}

const styles = StyleSheet.create({
  words: { lineHeight: 21, marginTop: 10 },
  label: { lineHeight: 18, marginTop: 16, marginBottom: 6 },
  delete: {
    minHeight: 44,
    borderWidth: 1,
    borderRadius: 12,
    paddingHorizontal: 18,
    justifyContent: 'center',
  },
  pressed: { opacity: 0.6 },
})
