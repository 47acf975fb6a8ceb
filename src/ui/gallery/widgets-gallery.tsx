import { View } from 'react-native'
import { HomeWidget } from '@/platform/widgets.web'
import { go } from '@/ui/screen-kit'
import { Piece } from './frame'

/** The smallest size that the app's configuration allows, and one with room. */
const SIZES: Record<string, [width: number, height: number][]> = {
  Today: [
    [250, 150],
    [330, 200],
  ],
  RightNow: [
    [250, 60],
    [330, 90],
  ],
  Streak: [
    [110, 110],
    [160, 160],
  ],
}

/** The home-screen widgets as they stand beside each other there, by day and by night. Their taps write. */
export function WidgetsGallery() {
  const open = (link = 'wendlownative://') => go(link.replace('wendlownative:/', ''))
  return Object.entries(SIZES).map(([name, sizes]) => (
    <Piece key={name} name={name} row>
      {sizes.flatMap(([width, height]) =>
        [false, true].map((dark) => (
          <View key={`${width} ${dark}`}>
            <HomeWidget name={name} width={width} height={height} dark={dark} onOpen={open} />
          </View>
        )),
      )}
    </Piece>
  ))
}
