import type { PhonePosition } from './position'

const REFUSED = 1

const positionOf = ({ coords, timestamp }: GeolocationPosition): PhonePosition => ({
  lat: coords.latitude,
  lon: coords.longitude,
  accuracy: coords.accuracy,
  t: timestamp,
})

/** What came with the answer. A browser may say nothing more until the person has moved. */
let first: PhonePosition | undefined

/** The browser asks when a page first wants to know. */
export function askPosition(): Promise<boolean> {
  first = undefined
  return new Promise((answer) => {
    if (!('geolocation' in navigator)) return answer(false)
    navigator.geolocation.getCurrentPosition(
      (position) => {
        first = positionOf(position)
        answer(true)
      },
      ({ code }) => answer(code !== REFUSED),
      { enableHighAccuracy: true, timeout: 5000 },
    )
  })
}

/** The browser's twin tells of each move, as long as the page is awake. */
export async function watchPosition(
  _notice: { title: string; body: string },
  tell: (position: PhonePosition) => void,
): Promise<() => void> {
  if (first) tell(first)
  const id = navigator.geolocation.watchPosition(
    (position) => tell(positionOf(position)),
    () => {},
    { enableHighAccuracy: true, maximumAge: 0 },
  )
  return () => navigator.geolocation.clearWatch(id)
}

export const endForgottenWatch = async (): Promise<void> => {}
