import { type ComponentProps, type ComponentRef, useContext, useRef, useState } from 'react'
import { ActivityIndicator, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { TextInput } from '@/core/look/text'
import { FieldsShut } from '@/ui/fields-shut'
import { useGround } from '@/ui/ground'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'

type Props = Omit<ComponentProps<typeof TextInput>, 'style' | 'value' | 'onChangeText'> & {
  value: string
  onChangeText: (text: string) => void
  /** While a search is under way; what was found last stays. */
  busy?: boolean
  /** What a screen reader calls the button that empties the field. */
  clear?: string
  /** What stands before the words, where it isn't a lens. */
  icon?: IconName
  /** For a panel where room is short. */
  small?: boolean
  /** For the outer box: margins, or a place in its row. */
  style?: StyleProp<ViewStyle>
}

/** Where one types what to look for. Its placeholder says where that is looked for, also to a screen reader. */
export function SearchField({
  value,
  onChangeText,
  busy = false,
  clear = 'Clear search',
  icon = 'search',
  small = false,
  style,
  ...input
}: Props) {
  const look = useNotebook()
  const ground = useGround()
  const isShut = useContext(FieldsShut) === true
  const field = useRef<ComponentRef<typeof TextInput>>(null)
  const [focused, setFocused] = useState(false)
  return (
    <View
      style={[
        styles.box,
        small && styles.small,
        {
          backgroundColor: ground === 'card' ? look.page : look.sheet,
          borderColor: focused ? look.inkSoft : look.lineStrong,
        },
        style,
      ]}
    >
      <Icon name={icon} size={small ? 15 : 17} color={look.inkFaint} />
      <TextInput
        ref={field}
        role="searchbox"
        aria-label={input.placeholder}
        autoCorrect={false}
        autoCapitalize="none"
        returnKeyType="search"
        placeholderTextColor={look.inkFaint}
        selectionColor={look.amber}
        {...input}
        editable={!isShut && input.editable}
        value={value}
        onChangeText={onChangeText}
        onFocus={(event) => {
          setFocused(true)
          input.onFocus?.(event)
        }}
        onBlur={(event) => {
          setFocused(false)
          input.onBlur?.(event)
        }}
        style={[face(look, 'regular', small ? 14 : 15.5), styles.input]}
      />
      {busy ? (
        <ActivityIndicator aria-label="Searching" size="small" color={look.inkSoft} />
      ) : (
        value !== '' && (
          <Pressable
            role="button"
            aria-label={clear}
            hitSlop={14}
            onPress={() => {
              tap()
              onChangeText('')
              field.current?.focus()
            }}
          >
            <Icon name="close-circle" size={18} color={look.inkFaint} />
          </Pressable>
        )
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  box: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 12,
  },
  small: { minHeight: 36, gap: 7, paddingHorizontal: 10 },
  // As high as its box: a press beside the letters is one in the field.
  input: { flex: 1, minWidth: 0, alignSelf: 'stretch', padding: 0, textAlignVertical: 'center' },
})
