import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { ErrorLine, LinkText, useAction } from '@/ui/screen-kit'
import type { MadeTick } from '../rule-tick-rules'
import { UNTICK_WORDS, untick } from '../rule-ticks'

type Props = { uid: string; habitId: string; tick: MadeTick & { date: string }; onUndone: () => void }

/** Says that a rule ticked today, and takes that back. */
export function RuleTickLine({ uid, habitId, tick, onUndone }: Props) {
  const t = useT()
  const look = useNotebook()
  const action = useAction()
  const undo = () =>
    action.run('undo', () => untick(uid, habitId, tick.date, tick), {
      feel: 'tap',
      failed: UNTICK_WORDS,
      after: onUndone,
    })
  return (
    <View style={styles.room}>
      <View style={styles.row}>
        <Text style={face(look, 'regular', 14, { flexShrink: 1, lineHeight: 19, color: look.inkSoft })}>
          {t(tick.ruleId ? 'habits.rule.yours' : 'habits.rule.removed')}
        </Text>
        {tick.ruleId && <LinkText label={t('habits.undo')} disabled={action.busy !== null} onPress={undo} />}
      </View>
      <ErrorLine text={action.error} />
    </View>
  )
}

const styles = StyleSheet.create({
  room: { marginTop: -6, marginBottom: 14 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
})
