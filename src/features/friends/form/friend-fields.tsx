import { StyleSheet, View } from 'react-native'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { onlyDigits } from '@/core/numbers'
import { useFontScale } from '@/platform/text-size'
import { Field, TextBox } from '@/ui/screen-kit'
import type { FriendInput } from '../friend-rules'

type Props = { value: FriendInput; editable: boolean; onChange: (part: Partial<FriendInput>) => void }

const BIRTHDAY = [
  { field: 'birthday_day', label: 'Day', placeholder: '14', length: 2, width: 1 },
  { field: 'birthday_month', label: 'Month', placeholder: '11', length: 2, width: 1 },
  { field: 'birthday_year', label: 'Year', placeholder: 'If you know it', length: 4, width: 2.4 },
] as const

/** What is kept about somebody. */
export function FriendFields({ value, editable, onChange }: Props) {
  const look = useNotebook()
  const fontScale = useFontScale()
  const text = (field: keyof FriendInput) => ({
    value: value[field],
    editable,
    onChangeText: (typed: string) => onChange({ [field]: typed }),
  })
  return (
    <>
      <Field label="Name" placeholder="What you call them" maxLength={80} autoCapitalize="words" {...text('name')} />
      <Field label="Nickname" placeholder="Optional" maxLength={40} {...text('nickname')} />
      <Field
        label="How you met"
        placeholder="At school, through a friend, at work..."
        maxLength={1000}
        multiline
        {...text('how_met')}
      />
      <Field
        label="Year you met"
        placeholder="Roughly is fine"
        maxLength={4}
        inputMode="numeric"
        {...text('met_year')}
        onChangeText={(typed) => onChange({ met_year: onlyDigits(typed) })}
      />
      <Text style={[kicker(look), styles.heading]}>Birthday</Text>
      <View style={styles.birthday}>
        {BIRTHDAY.map(({ field, label, placeholder, length, width }) => (
          <View key={field} style={{ flex: width, minWidth: 24 * length * fontScale }}>
            <TextBox
              aria-label={`Birthday, ${label.toLowerCase()}`}
              placeholder={placeholder}
              maxLength={length}
              inputMode="numeric"
              {...text(field)}
              onChangeText={(typed) => onChange({ [field]: onlyDigits(typed) })}
            />
            <Text style={[kicker(look), styles.below]}>{label}</Text>
          </View>
        ))}
      </View>
      <Field
        label="Phone"
        placeholder="Optional"
        maxLength={32}
        inputMode="tel"
        hint="Only used for the Call button."
        style={styles.last}
        {...text('phone')}
      />
    </>
  )
}

const styles = StyleSheet.create({
  heading: { marginBottom: 6 },
  birthday: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginBottom: 14 },
  below: { marginTop: 5 },
  last: { marginBottom: 0 },
})
