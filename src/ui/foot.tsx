import { Children, createContext, type ReactNode, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { FormEnd } from './fields-shut'
import { Icon } from './icon'
import { Folding } from './motion/folding'

export type FootProps = {
  /** The main buttons: below what scrolls, and above the keyboard. */
  foot?: ReactNode
  /** What went wrong, in view above them. */
  error?: string | null
}

/** A main button that stands by itself at a page's end is as wide as the page. */
export const AtPageEnd = createContext(false)

/** The end of a page or sheet, which keeps still while the rest scrolls. What comes into it makes its room little by little. */
export function Foot({ foot, error, style }: FootProps & { style: StyleProp<ViewStyle> }) {
  const look = useNotebook()
  const shown = !!foot || !!error
  // What folds away is still to be seen meanwhile.
  const lastFoot = useLast(foot)
  const lastError = useLast(error)
  return (
    <Folding folded={!shown}>
      <View style={style}>
        <Folding folded={!error}>
          {lastError && (
            <View role="alert" aria-live="polite" style={styles.error}>
              <Icon name="alert-circle-outline" size={18} color={look.danger} />
              <Text style={face(look, 'medium', 14, { flex: 1, color: look.danger, lineHeight: 20 })}>{lastError}</Text>
            </View>
          )}
        </Folding>
        <AtPageEnd value={true}>
          <FormEnd isOver={!shown}>
            <View style={styles.foot}>{shown ? foot : lastFoot}</View>
          </FormEnd>
        </AtPageEnd>
      </View>
    </Folding>
  )
}

function useLast<T>(value: T): T {
  const [last, setLast] = useState(value)
  if (value && value !== last) setLast(value)
  return value || last
}

/**
 * The minor way out at the start of a row, the main button at its end. Where both don't fit, they stand in two rows; one
 * alone stands as if it were in none.
 */
export function ButtonRow({ children }: { children: ReactNode }) {
  const buttons = Children.toArray(children)
  if (buttons.length < 2) return buttons
  return (
    <AtPageEnd value={false}>
      <View style={styles.row}>
        {Children.map(buttons, (button) => (
          <View style={styles.button}>{button}</View>
        ))}
      </View>
    </AtPageEnd>
  )
}

const styles = StyleSheet.create({
  foot: { gap: 10 },
  error: { flexDirection: 'row', gap: 8, paddingBottom: 10 },
  button: { maxWidth: '100%' },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
})
