import { Location, LocationProfile } from 'expo-location/next'

/** A report of where the phone is: degrees, the radius around it in metres, and when it was taken. */
export type PhonePosition = { lat: number; lon: number; accuracy: number | null; t: number }

/**
 * Asks for the exact place, while the app is used. A place that is only right to some kilometres is no place. Whoever was
 * never asked about notices is asked too: without one nothing on the phone would lead back to what is being measured.
 */
export async function askPosition(): Promise<boolean> {
  const { granted, accuracy } = await Location.requestForegroundPermissions()
  if (!granted || accuracy !== 'full') return false
  if (!Location.hasLocationServicesEnabled() && !(await Location.enableLocationServices())) return false
  const notices = await Location.getNotificationPermissions()
  if (notices.status === 'undetermined') await Location.requestNotificationPermissions()
  return true
}

const AGAIN_MS = 200
const STARTS_WITHIN_MS = 3000

/** It can't start before the last one has ended, nor before the phone's own questions have left the screen. */
async function startService(notice: { title: string; body: string }) {
  for (const since = Date.now(); ; ) {
    try {
      return await Location.ensureBackgroundSessionStarted({
        notificationTitle: notice.title,
        notificationBody: notice.body,
        stopOnTaskRemoved: true,
      })
    } catch (problem) {
      if (Date.now() - since > STARTS_WITHIN_MS) throw problem
      await new Promise((done) => setTimeout(done, AGAIN_MS))
    }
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
    await ending
    await startService(notice)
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
let ending = Promise.resolve()

function endWatch() {
  watches -= 1
  return endForgottenWatch()
}

/** The phone brings the service back with the app when nothing has ended it, as after a crash. */
export function endForgottenWatch(): Promise<void> {
  if (watches === 0) ending = Location.stopBackgroundSession().catch(() => {})
  return ending
}
