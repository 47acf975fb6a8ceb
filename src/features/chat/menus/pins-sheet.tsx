import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { dateWords } from '@/core/date-words'
import { createdDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Sheet } from '@/ui/motion-kit'
import { Pressable } from '@/ui/pressable'
import { SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { StillRows } from '@/ui/still-rows'
import { pinWords, setPinned } from './message-store'
import { type Pin, pinLine } from './pins'

type Props = {
  pins: readonly Pin[]
  nameOf: (userId: string | null) => string
  /** The reader leads the circle. */
  canUnpin: boolean
  visible: boolean
  onClose: () => void
  onJump: (id: string) => void
}

export function PinsSheet({ pins, nameOf, canUnpin, visible, onClose, onJump }: Props) {
  const look = useNotebook()
  const action = useAction({ perKey: true, shown: visible })
  const close = () => {
    action.say(null)
    onClose()
  }
  const open = (id: string) => {
    tap()
    close()
    onJump(id)
  }
  return (
    <Sheet visible={visible} onClose={close} error={action.error}>
      <SheetTitle text="Pinned messages" />
      <StillRows
        ruled
        empty={
          <Soft
            style={styles.none}
            text={`Nothing pinned here yet.${canUnpin ? ' Hold a message and choose Pin to keep it in reach.' : ''}`}
          />
        }
      >
        {pins.map((pin) => (
          <View key={pin.id} style={styles.row}>
            <Pressable
              role="button"
              onPress={() => open(pin.id)}
              style={({ pressed }) => [styles.pin, pressed && styles.pressed]}
            >
              <Text style={face(look, 'semibold', 12.5, { color: look.inkSoft, lineHeight: 17 })}>
                {`${within(nameOf(pin.userId))}\u00A0 ${dateWords(createdDay(pin.createdAt), 'date')}`}
              </Text>
              <Text numberOfLines={3} style={face(look, 'regular', 15, { lineHeight: 21 })}>
                {pinLine(pin)}
              </Text>
            </Pressable>
            {canUnpin && (
              <Pressable
                role="button"
                aria-label="Unpin"
                aria-busy={action.isBusy(pin.id)}
                disabled={action.isBusy(pin.id)}
                onPress={() => {
                  tap()
                  void action.run(pin.id, () => setPinned(pin.id, false), { failed: pinWords(false) })
                }}
                style={({ pressed }) => [styles.unpin, pressed && styles.pressed]}
              >
                {action.isBusy(pin.id) ? (
                  <ActivityIndicator size="small" color={look.inkSoft} />
                ) : (
                  <Icon name="close" size={18} color={look.inkSoft} />
                )}
              </Pressable>
            )}
          </View>
        ))}
      </StillRows>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  none: { marginTop: 10 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  pin: { flex: 1, gap: 3, paddingVertical: 10 },
  unpin: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
})
