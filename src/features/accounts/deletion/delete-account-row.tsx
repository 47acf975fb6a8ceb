import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { DeleteAccountSheet } from './delete-account-sheet'
import { useDeletion } from './use-deletion'

/** The settings' row for leaving, with its sheet. It shows where the server can delete accounts. */
export function DeleteAccount() {
  const look = useNotebook()
  const deletion = useDeletion()
  if (!deletion.ready) return null
  return (
    <>
      <Pressable
        role="button"
        onPress={() => {
          tap()
          deletion.show()
        }}
        style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      >
        <Icon name="trash-outline" size={17} color={look.danger} />
        <Text style={face(look, 'semibold', 14.5, { color: look.danger, lineHeight: 20 })}>Delete account</Text>
      </Pressable>
      <DeleteAccountSheet deletion={deletion} />
    </>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 44, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 8 },
  pressed: { opacity: 0.6 },
})
