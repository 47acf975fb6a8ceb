import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Sheet } from '@/ui/motion-kit'
import { Pressable } from '@/ui/pressable'
import { SheetTitle, Soft } from '@/ui/screen-kit'
import { chooseWallpaper, useWallpaper, WALLPAPERS } from './wallpaper'

type Props = { uid: string; chatId: string; visible: boolean; onClose: () => void }

export function WallpaperSheet({ uid, chatId, visible, onClose }: Props) {
  const look = useNotebook()
  const chosen = useWallpaper(uid, chatId)
  return (
    <Sheet visible={visible} onClose={onClose}>
      <SheetTitle text="Wallpaper" />
      <Soft text="Shows at night. By day the chat stays on paper." style={styles.line} />
      <View role="radiogroup" style={styles.swatches}>
        {WALLPAPERS.map(({ label, colour }) => (
          <Pressable
            key={label}
            role="radio"
            aria-checked={colour === chosen}
            aria-label={label}
            onPress={() => {
              tap()
              chooseWallpaper(uid, chatId, colour)
              onClose()
            }}
            style={({ pressed }) => [styles.choice, pressed && styles.pressed]}
          >
            <View
              style={[
                styles.swatch,
                { backgroundColor: colour ?? look.page, borderColor: colour === chosen ? look.amber : look.line },
                colour === chosen && styles.chosen,
              ]}
            >
              {colour === chosen && <Icon name="checkmark" size={22} color={colour ? '#F2EDE3' : look.ink} />}
            </View>
            <Text style={face(look, 'medium', 13, { lineHeight: 18 })}>{label}</Text>
          </Pressable>
        ))}
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  line: { marginTop: 6, marginBottom: 16 },
  swatches: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 14 },
  choice: { width: '33.33%', alignItems: 'center', gap: 6 },
  pressed: { opacity: 0.7 },
  swatch: {
    width: '88%',
    height: 76,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 16,
  },
  chosen: { borderWidth: 2 },
})
