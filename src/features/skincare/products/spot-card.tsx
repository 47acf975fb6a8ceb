/*
 * Leads a test spot through its stages: not begun, being watched, then fine or reacted, with
 * "Clear" going back to the start from any of the later ones. The card keeps nothing itself and
 * reports each step through `onChange`. For a new product that step is a change to the draft,
 * while for a stored one it is written at once.
 */
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { rise } from '@/ui/motion-kit'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { Chip, ChipRow, ErrorLine, LinkText, Soft } from '@/ui/screen-kit'
import type { SkinProduct } from '../records'
import { testSpotLine } from '../shelf-rules'
import { REACTED_LINE, TEST_SPOT_HOW, TEST_SPOT_SOURCE } from '../skin-words'
import { SourceLink } from '../source-link'
import { Part } from './product-cards'

/**
 * The day and the status travel together: each step here sends both, so that a status isn't stored
 * without the day it belongs to.
 */
export type Spot = Pick<SkinProduct, 'patchStartedOn' | 'patchStatus'>

/**
 * `disabled` and `error` serve the screen that writes each step at once. In the form for a new
 * product the spot waits for "Save", so they are left out there.
 */
type Props = { spot: Spot; onChange: (spot: Spot) => void; disabled?: boolean; error?: string | null }

/** A small spot on which the product is tried before it is used. */
export function SpotCard({ spot, onChange, disabled = false, error = null }: Props) {
  const look = useNotebook()
  const today = useToday()
  const { patchStartedOn, patchStatus } = spot
  // This line, not the status, decides which half of the card is shown: with a line come the
  // result and "Clear", without one the button to start. The two answers are offered just while
  // the status is "watching".
  const line = testSpotLine(patchStartedOn, patchStatus, today)
  return (
    <Animated.View entering={rise(2)}>
      <Card style={styles.card}>
        <Part label="Test spot">
          <Soft text={TEST_SPOT_HOW} />
          <SourceLink source={TEST_SPOT_SOURCE} />
        </Part>
        {line ? (
          <>
            <Text style={face(look, 'semibold', 15, { lineHeight: 20 })}>{line}</Text>
            {patchStatus === 'watching' && (
              <ChipRow>
                <Chip
                  label="No reaction"
                  disabled={disabled}
                  onPress={() => onChange({ patchStartedOn, patchStatus: 'fine' })}
                />
                <Chip
                  label="It reacted"
                  disabled={disabled}
                  onPress={() => onChange({ patchStartedOn, patchStatus: 'reacted' })}
                />
              </ChipRow>
            )}
            {patchStatus === 'reacted' && <Soft text={REACTED_LINE} />}
            <LinkText
              tone="quiet"
              label="Clear"
              disabled={disabled}
              onPress={() => onChange({ patchStartedOn: null, patchStatus: null })}
            />
          </>
        ) : (
          <View style={styles.start}>
            <QuietButton
              label="Start a test spot today"
              disabled={disabled}
              onPress={() => onChange({ patchStartedOn: today, patchStatus: 'watching' })}
            />
          </View>
        )}
        <ErrorLine text={error} />
      </Card>
    </Animated.View>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 }, start: { alignItems: 'flex-start' } })
