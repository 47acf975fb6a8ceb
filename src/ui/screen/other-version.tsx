import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import type { useChanges } from '@/core/data/use-changes'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import type { Action } from './use-action'
import { useIntoView } from './use-into-view'
import { LinkText, Soft } from './words'

type Props<T extends object> = {
  form: Pick<ReturnType<typeof useChanges<T>>, 'value' | 'ready' | 'elsewhere' | 'settle'>
  /** What saves the form: its error goes with the choice. */
  action?: Pick<Action, 'say'> & Partial<Pick<Action, 'error'>>
  /**
   * How a person reads each field: `true` for the words alone, a name to stand before them, or a sentence of its own. Fields
   * without words follow the choice that is made for these.
   */
  says: { [Field in keyof T]?: true | string | ((value: T[Field]) => string) }
  /** Who else writes there: a form that several people share has "somebody else". */
  by?: 'another phone' | 'somebody else'
  /** Room round it, where its neighbours leave none. */
  style?: StyleProp<ViewStyle>
}

/**
 * What was stored of a form's fields while they were changed here, until the person has chosen. It stands between the fields
 * and "Save", which writes over nothing that they haven't seen, and comes into view when there is something to choose.
 */
export function OtherVersion<T extends object>({ form, action, says, by = 'another phone', style }: Props<T>) {
  const look = useNotebook()
  const { value, ready, elsewhere, settle } = form
  const fields = (Object.keys(elsewhere) as (keyof T)[]).filter((field) => says[field])
  const isShown = ready && fields.length > 0
  // "Choose what to keep" brings it back into view each time.
  const box = useIntoView(isShown && (action?.error ?? isShown))
  if (!isShown) return null

  const said = fields
    .map((field) => ({ field, text: read(says[field], elsewhere[field] as T[typeof field]) }))
    .filter(({ text }) => text)
  const who = by === 'another phone' ? 'on another phone' : 'by somebody else'
  const choose = (from: Partial<T>) => {
    tap()
    action?.say(null)
    const all = Object.keys(elsewhere) as (keyof T)[]
    settle(Object.fromEntries(all.map((field) => [field, from[field]])) as Partial<T>)
  }
  return (
    <View
      ref={box}
      aria-live="polite"
      style={[styles.box, { backgroundColor: look.raised, borderColor: look.lineStrong }, style]}
    >
      <Soft
        text={
          said.length > 0
            ? `Since you began here, this was saved ${who}:`
            : `Since you began here, the words were taken away ${who}.`
        }
      />
      {said.map(({ field, text }) => (
        <Text key={String(field)} selectable style={face(look, 'regular', 14.5, { lineHeight: 21 })}>
          {text}
        </Text>
      ))}
      <View style={styles.choice}>
        <LinkText label="Keep mine" onPress={() => choose(value)} />
        <LinkText tone="quiet" label="Take the other" onPress={() => choose(elsewhere)} />
      </View>
    </View>
  )
}

function read<V>(says: true | string | ((value: V) => string) | undefined, value: V): string {
  if (typeof says === 'function') return says(value)
  const words = String(value ?? '')
  return typeof says === 'string' ? `${says}: ${words || 'nothing'}` : words
}

const styles = StyleSheet.create({
  box: { borderWidth: 1, borderRadius: 14, padding: 14, gap: 8 },
  choice: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 20, rowGap: 8 },
})
