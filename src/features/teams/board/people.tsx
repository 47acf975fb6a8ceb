import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Avatar } from '@/ui/theme-kit'

type DotProps = { name: string; size?: number /** The colour around it: that of what it lies on. */; ring?: string }

/** A person as the first letters of their name. */
export function InitialsDot({ name, size = 24, ring }: DotProps) {
  const look = useNotebook()
  return (
    <View style={[styles.ring, { borderRadius: size, borderColor: ring ?? look.sheet }]}>
      <Avatar name={name} size={size} />
    </View>
  )
}

const SHOWN = 3

type StackProps = { ids: readonly string[]; nameOf: (id: string) => string; uid: string }

/** Who holds a task. */
export function AssigneeStack({ ids, nameOf, uid }: StackProps) {
  const look = useNotebook()
  if (ids.length === 0) return null
  const people = ids.map((id) => ({ id, name: nameOf(id) })).sort((a, b) => a.name.localeCompare(b.name))
  const said = people.map(({ id, name }) => (id === uid ? 'you' : name)).join(', ')
  return (
    <View accessible role="img" aria-label={`Given to ${said}`} style={styles.stack}>
      {people.slice(0, SHOWN).map(({ id, name }, place) => (
        <View key={id} aria-hidden style={place > 0 && styles.over}>
          <InitialsDot name={name} />
        </View>
      ))}
      {people.length > SHOWN && (
        <Text style={face(look, 'semibold', 12, { color: look.inkSoft, marginLeft: 3, lineHeight: 16 })}>
          +{people.length - SHOWN}
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  ring: { borderWidth: 1.5 },
  stack: { flexDirection: 'row', alignItems: 'center' },
  over: { marginLeft: -7 },
})
