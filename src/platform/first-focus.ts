import type { ComponentRef, Ref } from 'react'
import type { TextInput } from 'react-native'

/** A phone gives the caret to a field with `autoFocus`, also while it comes in. */
export const useFirstFocus = (ref: Ref<ComponentRef<typeof TextInput>> | undefined, _wanted: boolean | undefined) => ref
