/*
 * Loads a day's photos and sends new ones to the store. What add picks goes to put, which asks
 * where the photos belong if need be, and then to send, which stores them, words the outcome and
 * reloads. Picks that lostDayPhotos hands back when the strip opens join the same road at put.
 */
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { readableOf } from '@/core/files/photo-store'
import { useVisit } from '@/core/use-visit'
import { showDialog } from '@/platform/dialog'
import { store } from '@/platform/store'
import { success, tap, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { useAction } from '@/ui/screen-kit'
import {
  addDayPhotos,
  type DayPhotoRow,
  listDayPhotos,
  lostDayPhotos,
  memoriesSeen,
  type PickedDayPhoto,
  pickDayPhotos,
} from '../photos/day-photos-store'
import { type AddDayPhotosResult, addedLine, countByDay, dayName, needsWhere, whereLine } from '../photos/photo-rules'

type Said = { text: string; bad: boolean }

/** Null: the server has no day photos. */
async function loadPhotos(uid: string, date: string): Promise<DayPhotoRow[] | null> {
  const answer = await listDayPhotos(uid, date)
  // Thrown so that useLoad counts it as a failure. The null below is an answer of its own, and
  // makes the strip count as missing.
  if (answer.state === 'failed') throw new Error('The photos were not read')
  return answer.state === 'ready' ? answer.value : null
}

export type PhotoStrip = ReturnType<typeof usePhotoStrip>

/** A day's photos, and the road by which more of them come from the phone. Without a person there are none. */
export function usePhotoStrip(uid: string, date: string) {
  const { data, loading, failed, reload } = useLoad(
    uid ? `day-photos:${uid}:${date}` : null,
    async () => ({ photos: await loadPhotos(uid, date) }),
    ['day_photos'],
  )
  // Whoever leaves and comes back finds them still on their way.
  const sending = useAction({ perKey: true, form: `day photos ${uid} ${date}` })
  const [said, setSaid] = useState<Said | null>(null)
  const note = useFirstNote(uid)
  useVisit(useCallback(() => setSaid(null), []))
  const gone = useGone()

  const send = async (picks: PickedDayPhoto[], day: string | null) => {
    setSaid(null)
    // Counts everything as failed until the store answers. If addDayPhotos rejects, the catch
    // hands back this same value, so 3 picks end as 3 failed.
    let result = { added: 0, already: 0, full: 0, failed: picks.length, offline: false }
    const write = async () => {
      result = await addDayPhotos(uid, picks, day).catch(() => result)
      // The action counts as done even when photos failed: result carries the failures, and they
      // are worded below.
      return true
    }
    // The key starts with the count because progress reads it back with parseInt: a key starting
    // with "3 " becomes "Adding 3 photos".
    await sending.run(`${picks.length} ${picks[0]?.uri}`, write, { feel: 'none' })
    if (result.added > 0) {
      success()
      note.seen()
    } else if (result.failed > 0) warn()
    // Without a forced day, photos go to their own dates and may not turn up in this strip, so the
    // line has to say so.
    const elsewhere = !day && result.added > 0 && picks.some(({ localDate }) => localDate !== date)
    // Nothing added counts as bad even without a failure, for example when all the picks were
    // there already.
    const next = { text: resultLine(result, elsewhere), bad: result.failed > 0 || result.added === 0 }
    setSaid(next)
    // Whoever has gone on meanwhile still hears of photos that weren't stored.
    if (gone.current && next.bad) toast.show({ text: next.text, ms: 6000 })
    // Runs after a failure too, since part of the picks may have been stored.
    await reload()
  }

  const put = async (picks: PickedDayPhoto[]) => {
    if (needsWhere(picks, date)) askWhere(picks, date, send)
    else await send(picks, null)
  }

  const add = async () => {
    tap()
    try {
      // With photos left, told is a passing toast and the rest go on. With none left it stays in
      // the strip as the outcome.
      const { photos, told } = await pickReadable(uid, date)
      if (photos.length > 0) {
        if (told) toast.show({ text: told })
        await put(photos)
      } else if (told) setSaid({ text: told, bad: true })
    } catch {
      setSaid({ text: "Couldn't open your photos. Try again.", bad: true })
    }
  }

  // put is a new function on each render. As an effect event it stays out of the dependencies, so
  // the lost picks are asked for once per person and day.
  const putLost = useEffectEvent(put)
  useEffect(() => {
    lostDayPhotos(uid, date).then((picks) => picks && putLost(picks))
  }, [uid, date])

  // A failed reload counts as failed only while there is no data, so photos that were loaded
  // before stay in view.
  return {
    loading,
    photos: data?.photos ?? [],
    missing: loading || data?.photos === null || (!data && !memoriesSeen()),
    failed: failed && !data,
    progress: sending.busy && addingLine(Number.parseInt(sending.busy, 10)),
    said,
    showsNote: note.due && data?.photos?.length === 0,
    add,
    reload,
  }
}

const addingLine = (count: number) => `Adding ${count === 1 ? '1 photo' : `${count} photos`}`

const pickReadable = async (uid: string, date: string) => readableOf((await pickDayPhotos(uid, date)) ?? [])

function resultLine(result: AddDayPhotosResult, elsewhere: boolean): string {
  // Being offline is the whole answer only if nothing was added; otherwise addedLine tells of the
  // part that worked.
  if (result.added === 0 && result.offline) {
    return 'Not added. You seem to be offline. Try again when you are back online.'
  }
  return addedLine(result) + (elsewhere ? ' Photos from other days are on those days.' : '')
}

function askWhere(picks: PickedDayPhoto[], date: string, send: (picks: PickedDayPhoto[], day: string | null) => void) {
  // Picks dated by another source than the photo itself count as undated. Of 5 picks with 2 such,
  // whereLine speaks of 3 and the sentence below of the other 2.
  const dated = picks.filter(({ dateSource }) => dateSource === 'photo')
  const undated = picks.length - dated.length
  const day = dayName(date)
  const rest =
    undated === 1
      ? `1 photo has no date, so it goes on ${day}.`
      : `${undated} photos have no date, so they go on ${day}.`
  showDialog({
    title: 'Where should these go?',
    mustAnswer: true,
    message: `${whereLine(countByDay(dated.map(({ localDate }) => localDate)), date)}.${undated > 0 ? `\n\n${rest}` : ''}`,
    buttons: [
      { text: `Put them all on ${day}`, onPress: () => send(picks, date) },
      { text: 'Put them on their days', onPress: () => send(picks, null) },
    ],
  })
}

/** Whether to say who sees the photos: until somebody has added their first ones. */
function useFirstNote(uid: string) {
  const key = `wendlow:memories:first-note:${uid}`
  // Starts as false so that the note doesn't flash up while the phone is read. If that read fails,
  // it stays away.
  const [due, setDue] = useState(false)
  useEffect(() => {
    let over = false
    store.get(key).then(
      (stored) => !over && setDue(stored !== '1'),
      () => {},
    )
    return () => {
      over = true
    }
  }, [key])
  return {
    due,
    seen: () => {
      if (!due) return
      setDue(false)
      store.set(key, '1').catch(() => {})
    },
  }
}

/** Whether the page is out of view: closed, or below another one. */
function useGone() {
  // A ref and not state: send started in an earlier render, and must read the present value after
  // its wait.
  const gone = useRef(false)
  useVisit(
    useCallback(() => {
      gone.current = false
      return () => {
        gone.current = true
      }
    }, []),
  )
  return gone
}
