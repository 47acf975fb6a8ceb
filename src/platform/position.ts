import { Location, LocationProfile } from 'expo-location/next'

/** A report of where the phone is: degrees, the radius around it in metres, and when it was taken. */
export type PhonePosition = { lat: number; lon: number; accuracy: number | null; t: number }

/** Asks for the exact place, while the app is used. A place that is only right to some kilometres is no place. */
export async function askPosition(): Promise<boolean> {
  const { granted, accuracy } = await Location.requestForegroundPermissions()
  if (!granted || accuracy !== 'full') return false
  return Location.hasLocationServicesEnabled() || Location.enableLocationServices()
}

const ENDING_MS = 100
const ENDED_WITHIN_MS = 3000

/** The service of the last watch takes a moment to end, and none can start before. */
async function lastOneEnded() {
  const since = Date.now()
  while (Location.getBackgroundSessionStatus().state === 'PENDING' && Date.now() - since < ENDED_WITHIN_MS) {
    await new Promise((done) => setTimeout(done, ENDING_MS))
  }
}

/**
 * Tells every two seconds or so where the phone is, until the function that it answers is called. It goes on with the
 * screen off: a service with a notification, which says these words, keeps the app at work.
 */
export async function watchPosition(
  notice: { title: string; body: string },
  tell: (position: PhonePosition) => void,
): Promise<() => void> {
  watches += 1
  try {
    await lastOneEnded()
    await Location.ensureBackgroundSessionStarted({
      notificationTitle: notice.title,
      notificationBody: notice.body,
      stopOnTaskRemoved: true,
    })
    const watch = Location.watchPosition({
      profile: LocationProfile.FITNESS,
      onPosition: ({ coordinates, horizontalAccuracy, timestamp }) =>
        tell({ lat: coordinates.latitude, lon: coordinates.longitude, accuracy: horizontalAccuracy, t: timestamp }),
    })
    return () => {
      watch.dispose()
      void endWatch()
    }
  } catch (problem) {
    await endWatch()
    throw problem
  }
}

let watches = 0

async function endWatch() {
  watches -= 1
  await endForgottenWatch()
}

/** The phone brings the service back with the app when nothing has ended it, as after a crash. */
export async function endForgottenWatch(): Promise<void> {
  if (watches === 0) await Location.stopBackgroundSession().catch(() => {})
}
