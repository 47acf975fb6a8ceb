import type { PhonePosition } from './position'

const REFUSED = 1

/** The browser asks when a page first wants to know. */
export function askPosition(): Promise<boolean> {
  return new Promise((answer) => {
    if (!('geolocation' in navigator)) return answer(false)
    navigator.geolocation.getCurrentPosition(
      () => answer(true),
      ({ code }) => answer(code !== REFUSED),
      { enableHighAccuracy: true, timeout: 5000, maximumAge: 60_000 },
    )
  })
}

/** The browser's twin tells of each move, as long as the page is awake. */
export async function watchPosition(
  _notice: { title: string; body: string },
  tell: (position: PhonePosition) => void,
): Promise<() => void> {
  const id = navigator.geolocation.watchPosition(
    ({ coords, timestamp }) =>
      tell({ lat: coords.latitude, lon: coords.longitude, accuracy: coords.accuracy, t: timestamp }),
    () => {},
    { enableHighAccuracy: true, maximumAge: 0 },
  )
  return () => navigator.geolocation.clearWatch(id)
}

export const endForgottenWatch = async (): Promise<void> => {}
