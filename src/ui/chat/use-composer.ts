import { useIsFocused } from 'expo-router'
import { type ComponentProps, type ComponentRef, useEffect, useRef, useSyncExternalStore } from 'react'
import { useKeeping } from '@/core/data/use-draft'
import { useHeld } from '@/core/data/use-held'
import type { TextInput } from '@/core/look/text'
import type { Composer } from '../screen/composer'
import { openComposer, type TalkComposer } from './composer-store'

/** For a chat's screen, which hands it to its composer and to whoever writes into it. It isn't drawn anew at each key. */
export function useComposer<Message extends { id: string }>(draftKey: string): TalkComposer<Message> {
  const composer = useHeld(draftKey, () => openComposer<Message>(draftKey))
  useKeeping(composer)
  return composer
}

/** What stands in it, for who draws the field, and what ties the field to it. */
export function useComposing<Message extends { id: string }>(composer: TalkComposer<Message>) {
  const state = useSyncExternalStore(composer.subscribe, composer.state, composer.state)
  const { isPut, caret } = state
  const field = useRef<ComponentRef<typeof TextInput>>(null)
  const inView = useIsFocused()
  useEffect(() => (inView ? composer.showIn(field) : undefined), [composer, inView])
  const input: ComponentProps<typeof Composer>['input'] = {
    ref: field,
    selection: isPut ? { start: caret, end: caret } : undefined,
    // Below another screen of the same chat, the field is told its words, and has a caret of its own.
    onSelectionChange: ({ nativeEvent }) => inView && composer.caretAt(nativeEvent.selection.end),
  }
  return { ...state, input }
}
