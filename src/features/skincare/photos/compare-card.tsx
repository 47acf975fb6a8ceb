import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useLoad } from '@/core/data/use-load'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasMouse } from '@/platform/pointer'
import { select } from '@/ui/haptics'
import { Gliding, rise } from '@/ui/motion-kit'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { PrivatePicture } from '@/ui/private-picture'
import { RecyclingList } from '@/ui/recycling-list'
import { LinkText, Soft } from '@/ui/screen-kit'
import { pairLine } from '../checkin-rules'
import { skinPhotoFiles } from '../photos-store'
import type { SkinPhoto } from '../records'
import { areaLabel } from '../skin-words'
import { loadPairFacts } from './pair-store'
import type { Side } from './photo-rules'
import { photoDate, photoName } from './photo-words'

const SIDES: Side[] = ['left', 'right']

type Props = {
  uid: string
  photos: readonly SkinPhoto[]
  pair: Record<Side, SkinPhoto>
  onChoose: (side: Side, photo: SkinPhoto) => void
}

/** Two photos side by side, with what was written down of their days and between them. */
export function CompareCard({ uid, photos, pair, onChoose }: Props) {
  const look = useNotebook()
  const [picking, setPicking] = useState<Side | null>(null)
  const [from = '', to = ''] = [pair.left.localDate, pair.right.localDate].sort()
  const load = useLoad(uid && `skin-pair:${uid}:${from}:${to}`, () => loadPairFacts(uid, from, to), [
    'skin_checkins',
    'skin_products',
  ])
  const facts = load.data?.state === 'ready' ? load.data.value : null

  return (
    <Animated.View entering={rise(1)}>
      <Card style={styles.card}>
        <CardHead title="Compare" />
        <View style={styles.sides}>
          {SIDES.map((side) => {
            const photo = pair[side]
            const line = photo.localDate === from ? facts?.fromLine : facts?.toLine
            return (
              <View key={side} style={styles.side}>
                <PrivatePicture
                  path={photo.path}
                  files={skinPhotoFiles.files}
                  memoryOnly
                  label={photoName(photo)}
                  style={styles.photo}
                />
                <Text style={face(look, 'semibold', 14, { lineHeight: 19 })}>{photoDate(photo)}</Text>
                <Soft size={13} text={areaLabel(photo.area)} />
                {line && <Soft size={13} text={line} />}
                <LinkText
                  label="Change"
                  spoken={`Change the ${side} photo`}
                  onPress={() => setPicking(picking === side ? null : side)}
                />
              </View>
            )
          })}
        </View>
        {picking && (
          <Gliding style={styles.picker}>
            <Text style={kicker(look)}>{`Pick the ${picking} photo`}</Text>
            <View style={styles.strip}>
              <RecyclingList
                horizontal
                showsHorizontalScrollIndicator={hasMouse}
                data={photos as SkinPhoto[]}
                extraData={pair[picking].id}
                renderItem={({ item: photo }) => {
                  const isOn = photo.id === pair[picking].id
                  return (
                    <Pressable
                      role="button"
                      aria-label={photoName(photo)}
                      aria-selected={isOn}
                      onPress={() => {
                        select()
                        onChoose(picking, photo)
                        setPicking(null)
                      }}
                      style={[styles.choice, { borderColor: isOn ? look.ink : 'transparent' }]}
                    >
                      <PrivatePicture
                        path={photo.smallPath ?? photo.path}
                        files={skinPhotoFiles.files}
                        memoryOnly
                        style={styles.tile}
                      />
                    </Pressable>
                  )
                }}
              />
            </View>
          </Gliding>
        )}
        {facts && (
          <View style={styles.facts}>
            <Soft text={pairLine(facts)} style={{ color: look.ink }} />
            <Soft size={13} text="As you wrote it. Wendlow doesn't read anything into it." />
          </View>
        )}
      </Card>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  sides: { flexDirection: 'row', gap: 12 },
  side: { flex: 1, gap: 4 },
  photo: { aspectRatio: 3 / 4, borderRadius: 12, overflow: 'hidden', marginBottom: 4 },
  picker: { gap: 8 },
  strip: { height: 72 },
  choice: { width: 72, height: 72, padding: 2, borderWidth: 2, borderRadius: 14 },
  tile: { width: 64, height: 64, borderRadius: 10, overflow: 'hidden' },
  facts: { gap: 4 },
})
