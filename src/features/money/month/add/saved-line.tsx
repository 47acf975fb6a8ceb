import { StyleSheet, View } from 'react-native'
import { shortDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { Gliding } from '@/ui/motion/gliding'
import { ErrorLine, go, LinkText, Soft } from '@/ui/screen-kit'
import type { MoneyCategory } from '../../categories'
import { Hideable } from '../../hideable'
import type { Amounts } from '../../use-amounts'
import type { useQuickAdd } from './use-quick-add'

type Props = {
  saved: NonNullable<ReturnType<typeof useQuickAdd>['saved']>
  category: MoneyCategory
  today: string
  amounts: Amounts
}

/** What was just added, and the way back. */
export function SavedLine({ saved, category, today, amounts }: Props) {
  const look = useNotebook()
  const { entry, undone, undoing } = saved
  const on = entry.localDate === today ? '' : ` on ${shortDay(entry.localDate)}`
  const what = `${amounts.write(entry.amountMinor, entry.currency)} for ${category.label}`
  return (
    <Gliding aria-live="polite">
      {undone ? (
        <Soft text="Taken back." />
      ) : (
        <>
          <Hideable amounts={amounts}>
            <Text style={face(look, 'medium', 14, { lineHeight: 20 })}>{`Added ${what}${on}.`}</Text>
          </Hideable>
          <View style={styles.links}>
            {hasPath('/money-entry') && (
              <LinkText
                label="Add a note or receipt"
                onPress={() => go(`/money-entry?id=${encodeURIComponent(entry.id)}`)}
              />
            )}
            <LinkText label={undoing ? 'Undoing' : 'Undo'} disabled={undoing} onPress={() => void saved.undo(what)} />
          </View>
          <ErrorLine text={saved.error} />
        </>
      )}
    </Gliding>
  )
}

const styles = StyleSheet.create({
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 20, rowGap: 12, marginTop: 10 },
})
