import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Sheet } from '@/ui/motion-kit'
import { Pressable } from '@/ui/pressable'
import { ErrorLine, LinkText, SheetTitle, TextBox } from '@/ui/screen-kit'
import { DELETE_PHRASE, FAILURE_TEXT } from './deletion-rules'
import type { Deletion } from './use-deletion'

/** What leaving means, and the phrase that confirms it. */
export function DeleteAccountSheet({ deletion }: { deletion: Deletion }) {
  const look = useNotebook()
  const { open, close, typed, type, busy, failure } = deletion
  const words = face(look, 'regular', 15, { ...styles.words, color: look.inkSoft })
  return (
    <Sheet visible={open} onClose={close}>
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
        style={styles.input}
      />
      <ErrorLine text={failure && FAILURE_TEXT[failure]} />
      {failure === 'reauth' && <LinkText label="Sign in again" onPress={deletion.signInAgain} style={styles.again} />}
      <Actions deletion={deletion} />
    </Sheet>
  )
}

function Actions({ deletion: { close, remove, canRemove, busy } }: { deletion: Deletion }) {
  const look = useNotebook()
  const ink = canRemove || busy ? look.danger : look.inkFaint
  return (
    <View style={styles.actions}>
      <LinkText label="Keep my account" tone="quiet" onPress={close} style={styles.keep} />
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
    </View>
  )
}

const styles = StyleSheet.create({
  words: { lineHeight: 21, marginTop: 10 },
  label: { lineHeight: 18, marginTop: 16, marginBottom: 6 },
  input: { marginBottom: 10 },
  again: { marginBottom: 10 },
  actions: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    marginTop: 8,
  },
  keep: { alignSelf: 'center' },
  delete: {
    minHeight: 44,
    marginLeft: 'auto',
    borderWidth: 1,
    borderRadius: 12,
    paddingHorizontal: 18,
    justifyContent: 'center',
  },
  pressed: { opacity: 0.6 },
})
