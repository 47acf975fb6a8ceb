import { StyleSheet, View } from 'react-native'
import { useFirstWait } from '@/core/data/use-first-wait'
import { useNow } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import { Sheet } from '@/ui/motion-kit'
import { PageHeader, PrintedButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { LinkText, Soft } from '@/ui/screen-kit'
import { mealForHour, type RecentFood, rankRecentFoods } from '../meal-rules'
import { EntryFields } from './entry-fields'
import { hasEntry } from './entry-rules'
import { EatenLately, Favourites, FoundFoods } from './food-lists'
import { MyFoodForm, useMyFood } from './my-food-form'
import { searchMyFoods } from './my-foods-store'
import { rankFoods } from './portion-rules'
import { type AddProps, useAddForm } from './use-add-form'
import { useAddPhoto } from './use-add-photo'
import { useFoodSearch } from './use-food-search'
import { useKeptFoods } from './use-kept-foods'

const MOST_LISTED = 12
/** Own foods may match by the hundred. */
const MOST_FOUND = 40

const NOT_REACHED = "Couldn't reach the food search. Add it by name, or try again in a moment."
const WAITS = 'The food search takes a short break and goes on by itself within a minute. You can add it by name now.'
const NOTHING_FOUND = 'Nothing found for that. Add it by name anyway, which is often the right answer for home cooking.'

const PROBLEMS = { failed: NOT_REACHED, waits: WAITS, none: NOTHING_FOUND }

type Props = Omit<AddProps, 'uid'> & {
  showsNumbers: boolean
  /** What was eaten lately. */
  eaten: { data: RecentFood[] | null; loading: boolean }
  /** Calorie numbers were turned off, and that is saved already. */
  onNumbersOff: () => void
}

/** Adds one thing eaten: found, picked again, typed or photographed. */
export function FoodAddSheet({ showsNumbers, eaten, onNumbersOff, ...props }: Props) {
  const { visible, onClose } = props
  const uid = useUserId()
  const add = useAddForm({ ...props, uid })
  const photo = useAddPhoto(uid, add)
  const kept = useKeptFoods(uid, visible, add.say)
  // Together, or the favourites would push a food away from under the finger.
  const waits = useFirstWait(kept.loading || eaten.loading)

  const hour = new Date(useNow()).getHours()
  const recent = rankRecentFoods(eaten.data ?? [], mealForHour(hour))

  const own = useMyFood(uid, visible, { onAdded: kept.addOwn, onPicked: add.pickFood })

  const { form } = add
  const isPicked = !!form.food || !!form.recent
  const words = form.text.trim()
  const search = useFoodSearch(form.recent ? '' : form.text)
  // What is found late doesn't take the place of a food that is being typed in.
  const found =
    isPicked || own.isOpen
      ? []
      : rankFoods(words, [...searchMyFoods(words.length < 2 ? [] : (kept.own ?? []), words), ...search.hits])

  const type = (text: string) => {
    own.fold()
    add.type(text)
  }
  const offersKept = !words && !isPicked && !waits
  const isOwnName = words.length >= 2 && !isPicked
  const isLost = isOwnName && (own.isOpen || (!search.searching && found.length === 0))
  const lists = { kept, showsNumbers, onPick: add.pickFood }
  return (
    <Sheet full label="Add food" visible={visible} onClose={onClose}>
      <Page
        // The list lies under the keyboard: a drag over it makes room.
        keyboardDismissMode="on-drag"
        header={
          <PageHeader
            title="Add food"
            onClose={onClose}
            right={
              <PrintedButton
                small
                label="Add"
                dimmed={!hasEntry(form)}
                loading={add.isSaving}
                // It comes with its figures once it is kept.
                disabled={own.isSaving}
                onPress={() => {
                  if (!isOwnName || !own.holdsBack()) void add.add()
                }}
              />
            }
          />
        }
        error={add.error}
      >
        <EntryFields
          uid={uid}
          add={add}
          photo={photo}
          kept={kept}
          searching={search.searching}
          onSearch={search.now}
          photosReady={props.photosReady}
          showsNumbers={showsNumbers}
          onType={type}
          onNumbersOff={onNumbersOff}
        />
        {offersKept && !!kept.favourites?.length && (
          <Favourites {...lists} foods={kept.favourites.slice(0, MOST_LISTED)} />
        )}
        {offersKept && recent.length > 0 && (
          <EatenLately foods={recent} showsNumbers={showsNumbers} onPick={add.pickRecent} />
        )}
        {found.length > 0 && <FoundFoods {...lists} foods={found.slice(0, MOST_FOUND)} />}
        {isLost && (
          <View style={styles.lost}>
            {kept.own && <MyFoodForm name={words} food={own} />}
            {!own.isOpen && <Soft text={PROBLEMS[search.problem ?? 'none']} />}
            {!own.isOpen && search.problem === 'failed' && <LinkText label="Try again" onPress={search.now} />}
          </View>
        )}
      </Page>
    </Sheet>
  )
}

const styles = StyleSheet.create({ lost: { gap: 14 } })
