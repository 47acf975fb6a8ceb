import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { rise } from '@/ui/motion-kit'
import { Card, PrintedButton } from '@/ui/notebook-kit'
import { Chip, ChipRow, ErrorLine, LinkText, Soft } from '@/ui/screen-kit'
import { AREAS } from '../skin-words'
import { CAMERA_REFUSED } from '../use-photo-pick'
import { useAddPhoto } from './use-add-photo'

type Props = { uid: string; area: string; onArea: (area: string) => void; reload: () => Promise<unknown> }

/** Takes a photo of one side of the face. */
export function AddCard({ uid, area, onArea, reload }: Props) {
  const look = useNotebook()
  const add = useAddPhoto(uid, reload)
  return (
    <Animated.View entering={rise(0)}>
      <Card style={styles.card}>
        <Text role="heading" aria-level={2} style={kicker(look)}>
          Which view
        </Text>
        <ChipRow>
          {AREAS.map(({ key, label }) => (
            <Chip key={key} label={label} selected={key === area} onPress={() => onArea(key)} />
          ))}
        </ChipRow>
        <Soft size={13} text="Same light and same angle each time make them easier to compare." />
        <ErrorLine text={add.error} />
        {add.unsaved ? (
          <View style={styles.buttons}>
            <PrintedButton label="Try again" icon="refresh" onPress={add.unsaved.again} />
            <LinkText tone="quiet" label="Leave this photo out" onPress={add.unsaved.leaveOut} style={styles.link} />
          </View>
        ) : (
          <View style={styles.buttons}>
            <PrintedButton
              label="Take a photo"
              icon="camera-outline"
              loading={add.busy === 'camera'}
              disabled={add.disabled}
              onPress={() => add.pick(area, 'camera')}
            />
            <LinkText
              label={add.busy === 'library' ? 'Saving your photo…' : 'Choose from your photos'}
              disabled={add.disabled}
              onPress={() => add.pick(area, 'library')}
              style={styles.link}
            />
          </View>
        )}
        {add.refused && <Soft text={CAMERA_REFUSED} />}
      </Card>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  link: { alignSelf: 'center' },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 16 },
})
