import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { FieldsShut } from '@/ui/fields-shut'
import { DidIt } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import type { Pact } from '../pact'
import { withWhom } from './card-words'

type Props = {
  pact: Pact
  /** In a chat that is plain. */
  hideWhom?: boolean
  /** Something else about it is being written, and no tick would count. */
  busy?: boolean
  onTick: () => unknown
  onSkip: () => void
}

/** What a pact is, and today's tick. */
export function PactHead({ pact, hideWhom = false, busy = false, onTick, onSkip }: Props) {
  const look = useNotebook()
  const { title, action, stage, mine, ready } = pact
  return (
    <View style={styles.row}>
      <View style={styles.words}>
        <Text numberOfLines={hideWhom ? 1 : 2} style={face(look, 'bold', 17, { lineHeight: 22, letterSpacing: -0.2 })}>
          {title}
        </Text>
        <Text
          numberOfLines={hideWhom ? 2 : 3}
          style={face(look, 'regular', 14, { lineHeight: 20, color: look.inkSoft })}
        >
          {action}
        </Text>
        {!hideWhom && <Soft size={13} text={`with ${withWhom(pact)}`} />}
      </View>
      {stage === 'active' && (
        <FieldsShut value={busy}>
          <View style={busy && styles.shut}>
            <DidIt
              state={mine ?? 'todo'}
              label={`Log ${title} today`}
              onPress={onTick}
              onLongPress={ready && mine !== 'done' ? onSkip : undefined}
            />
          </View>
        </FieldsShut>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  words: { flex: 1, gap: 2 },
  shut: { opacity: 0.5 },
})
