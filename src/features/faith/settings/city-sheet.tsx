import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { plainDigits } from '@/core/numbers'
import { Icon } from '@/ui/icon'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Field, LinkText, SearchField, SheetTitle, Soft } from '@/ui/screen-kit'
import { isPlace, type Place, roundCoordinate } from '../faith-keys'
import { COUNTRY_NAME, searchCities } from '../prayers/prayer-cities'

const SHOWN = 8

/** "51,5" is a number too. */
const degrees = (text: string): number => {
  const number = plainDigits(text).trim().replace(',', '.')
  return number === '' ? Number.NaN : Number(number)
}

type Props = {
  visible: boolean
  onClose: () => void
  place: Place | null
  /** Answers whether it was stored. */
  onChoose: (place: Place | null) => Promise<boolean>
}

/** Where times are worked out: a city, or two numbers. */
export function CitySheet({ visible, onClose, place, onChoose }: Props) {
  const look = useNotebook()
  const [words, setWords] = useState('')
  const [isTyped, setTyped] = useState(false)
  const [lat, setLat] = useState('')
  const [lon, setLon] = useState('')

  const close = () => {
    setWords('')
    setTyped(false)
    onClose()
  }
  const choose = async (chosen: Place | null) => {
    close()
    if (!(await onChoose(chosen))) return
    // What has been typed since stays.
    setLat((now) => (now === lat ? '' : now))
    setLon((now) => (now === lon ? '' : now))
  }
  const typed = (): Place => {
    const [north, east] = [roundCoordinate(degrees(lat)), roundCoordinate(degrees(lon))]
    return { key: null, name: `${north}, ${east}`, country: null, lat: north, lon: east, tz: null }
  }

  return (
    <Sheet visible={visible} onClose={close}>
      <SheetTitle text="My city" />
      {isTyped ? (
        <View style={styles.part}>
          <View style={styles.fields}>
            <Field
              label="Latitude"
              value={lat}
              onChangeText={setLat}
              keyboardType="numbers-and-punctuation"
              autoCorrect={false}
              style={styles.fill}
            />
            <Field
              label="Longitude"
              value={lon}
              onChangeText={setLon}
              keyboardType="numbers-and-punctuation"
              autoCorrect={false}
              style={styles.fill}
            />
          </View>
          <Soft size={13} text="Two numbers, like 51.51 and -0.13. Kept only in your account, rounded to 2 decimals." />
          <View style={styles.links}>
            <PrintedButton
              label="Save"
              disabled={!isPlace(degrees(lat), degrees(lon))}
              onPress={() => void choose(typed())}
            />
            <LinkText tone="quiet" label="Not now" onPress={() => setTyped(false)} style={styles.beside} />
          </View>
        </View>
      ) : (
        <View style={[styles.part, styles.search]}>
          <SearchField value={words} onChangeText={setWords} placeholder="Type a city" />
          {searchCities(words, SHOWN).map((city) => (
            <Pressable
              key={city.key}
              role="button"
              aria-selected={city.key === place?.key}
              onPress={() => void choose(city)}
              style={styles.city}
            >
              <View style={styles.fill}>
                <Text style={face(look, 'semibold', 15, { lineHeight: 21 })}>{city.name}</Text>
                <Soft size={13} text={COUNTRY_NAME[city.country] ?? city.country} />
              </View>
              {city.key === place?.key && <Icon name="checkmark" size={18} color={look.amberText} />}
            </Pressable>
          ))}
          <View style={styles.links}>
            <LinkText label="My city isn't here" onPress={() => setTyped(true)} />
            {place && <LinkText tone="quiet" label="Remove my city" onPress={() => void choose(null)} />}
          </View>
        </View>
      )}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  beside: { alignSelf: 'center' },
  part: { marginTop: 14, gap: 8 },
  // As high as a full list, so that the field stays in its place while somebody types.
  search: { minHeight: 560 },
  fields: { flexDirection: 'row', gap: 12 },
  fill: { flex: 1 },
  city: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 48 },
  links: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 18, marginTop: 8 },
})
