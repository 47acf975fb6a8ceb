import { lazy, Suspense, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { QuietButton } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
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
  const offer = useLoad(`naming-offer:${uid}:${photo.uri}`, () => loadOffer(uid)).data
  const [isOpen, setOpen] = useState(false)
  /** Each opening begins anew; before the first there is no sheet. */
  const [openings, setOpenings] = useState(0)
  if (!offer?.prefs) return offer?.line ? <Soft size={13} text={offer.line} /> : null
  const { prefs } = offer
  return (
    <View style={styles.row}>
      <QuietButton
        icon="sparkles-outline"
        label="Name the dishes"
        onPress={() => {
          setOpenings(openings + 1)
          setOpen(true)
        }}
      />
      <Soft
        size={13}
        text={`Naming the dishes is optional.${prefs.optedIn ? ' This photo is sent to an AI service for it.' : ''}`}
        style={styles.words}
      />
      {openings > 0 && (
        <Suspense>
          <NameDishes
            key={openings}
            uid={uid}
            photo={photo}
            prefs={prefs}
            visible={isOpen}
            onClose={() => setOpen(false)}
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
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
})
