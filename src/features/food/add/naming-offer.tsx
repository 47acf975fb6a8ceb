import { Suspense, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { lazy } from '@/core/lazy'
import { QuietButton } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import type { PhotoPrefs } from '../dishes/gate-rules'
import type { NamedMeal } from '../dishes/named-meal'
import type { PickedPhoto } from '../photo-store'

const NameDishes = lazy(() => import('../dishes/name-dishes').then((file) => ({ default: file.NameDishes })))

/** Whether naming is offered for a photo, or a line that says why not. */
async function loadOffer(uid: string) {
  const [{ loadGates }, { canNameDishes, blockedLine }] = await Promise.all([
    import('../dishes/naming-store'),
    import('../dishes/gate-rules'),
  ])
  const { prefs, gates } = await loadGates(uid)
  const can = canNameDishes(gates)
  return { prefs: can.ok ? prefs : null, line: can.ok ? null : blockedLine(can.blocked) }
}

type Props = {
  uid: string
  photo: PickedPhoto
  /** Answers whether the meal was saved. */
  onSave: (meal: NamedMeal) => Promise<boolean>
  onNumbersOff: () => void
}

/** Offers to name the dishes in the photo. */
export function NamingOffer({ uid, photo, onSave, onNumbersOff }: Props) {
  const load = useLoad(`naming-offer:${uid}:${photo.uri}`, () => loadOffer(uid), ['body_prefs'])
  const offer = load.data
  const [isOpen, setOpen] = useState(false)
  /** Each opening begins anew, and stays as it is whatever is offered meanwhile. */
  const [opening, setOpening] = useState<{ count: number; prefs: PhotoPrefs } | null>(null)
  const prefs = offer?.prefs
  return (
    <>
      {!!offer?.line && <Soft size={13} text={offer.line} />}
      {prefs && (
        <View style={styles.row}>
          <QuietButton
            icon="sparkles-outline"
            label="Name the dishes"
            onPress={() => {
              setOpening({ count: (opening?.count ?? 0) + 1, prefs })
              setOpen(true)
            }}
          />
          <Soft
            size={13}
            text={`Naming the dishes is optional.${prefs.optedIn ? ' This photo is sent to an AI service for it.' : ''}`}
            style={styles.words}
          />
        </View>
      )}
      {opening && (
        <Suspense>
          <NameDishes
            key={opening.count}
            uid={uid}
            photo={photo}
            prefs={opening.prefs}
            visible={isOpen}
            onClose={() => setOpen(false)}
            onOptedIn={() =>
              load.change((now) => ({ ...now, prefs: now.prefs && { ...now.prefs, optedIn: true, adult: true } }))
            }
            onSave={async (meal) => {
              const isSaved = await onSave(meal)
              if (isSaved) setOpen(false)
              return isSaved
            }}
            onNumbersOff={() => {
              setOpen(false)
              onNumbersOff()
            }}
          />
        </Suspense>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 12, rowGap: 8 },
  // Beside the button where there is room, else below it.
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 120 },
})
