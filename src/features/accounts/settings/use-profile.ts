import { useEffect, useEffectEvent, useInsertionEffect, useRef, useState } from 'react'
import { keepCopy, readCopy } from '@/core/data/copies'
import { inTime } from '@/core/data/in-time'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { pauseWords } from '@/core/data/pause-words'
import { useChanges } from '@/core/data/use-changes'
import { onLineBack } from '@/core/data/use-line'
import { NOT_READ } from '@/core/files/photo-store'
import { keptSession } from '@/core/session/kept-session'
import { success, tap, warn } from '@/ui/haptics'
import { useAction, useLeftNote } from '@/ui/screen-kit'
import {
  choosePicture,
  loadProfile,
  type ProfileChange,
  type ProfileTexts,
  pickAvatar,
  saveProfile,
  saveTexts,
  UnreadablePhoto,
  type UserProfile,
} from '../profile-store'
import { dropPress, keepPress, openSettings, PRIVACY_LEFT, type PrivacyColumn, sendLeftPresses } from './left-presses'

const SAVED_MS = 1800
const ASK_AGAIN_MS = 4000
const LEFT_MS = 4000
const COPY = 'profile'

/** The last press must be the last write: a slow earlier one would undo it. */
const inTurn = oneAtATime()
const save = (uid: string, change: ProfileChange) =>
  inTurn(() => saveProfile(uid, change)).catch(() => 'failed' as const)

/** What the server has of the switches; null while that can't be told. */
const readSwitches = (uid: string) =>
  inTurn(() => loadProfile(uid)).then(
    ({ profile }) => profile,
    () => null,
  )

type Picture = Partial<Pick<UserProfile, 'avatar_url' | 'avatar_mark'>>

/** The settings that are open: whoever leaves while a picture is stored and comes back sees it there. */
const pages = new Set<(of: string, picture: Picture, isLast: boolean) => void>()

type Shown = { profile: UserProfile; marks: boolean }

const textsOf = (profile: UserProfile | null): ProfileTexts => ({
  display_name: profile?.display_name ?? '',
  bio: profile?.bio ?? null,
})

export const NOT_SAVED = "That didn't save. Check your connection and try again."
export const PAUSED =
  "Your name, words and picture can't change while posting to others is paused for you. You can take them away."
/** What is said of a failure, by the card under which it shows. */
export const WHY = { paused: PAUSED, profile: NOT_SAVED, photo: NOT_READ, privacy: NOT_SAVED }

/** The person's own profile on the settings screen. What is typed is saved by the button, everything else at once. */
export function useProfile(uid: string) {
  const [profile, setProfile] = useState<UserProfile | null>(null)
  const [marks, setMarks] = useState(false)
  const [failed, setFailed] = useState(false)
  /** When the phone kept what is shown; null where it comes from the server. */
  const [savedAt, setSavedAt] = useState<string | null>(null)
  const [justSaved, setJustSaved] = useState(false)
  const [uploading, setUploading] = useState(false)
  /** Under which card the last failure shows. */
  const [error, setError] = useState<keyof typeof WHY | null>(null)
  const noteIfLeft = useLeftNote()
  const picking = useRef(false)
  /** What the server has: a failed switch goes back to it, however often it was pressed meanwhile. */
  const stored = useRef<UserProfile | null>(null)
  /** The last press on each switch while it is on its way: what is loaded meanwhile doesn't know of it. */
  const pressed = useRef(new Map<PrivacyColumn, Partial<UserProfile>>())
  /** A switch whose write got no answer: it may say the opposite of what is. */
  const [doubt, setDoubt] = useState<{ column: PrivacyColumn; on: boolean } | null>(null)

  // Until it is loaded there is nothing that was changed.
  const key = `wendlow:profile:draft:${uid}`
  const texts = useChanges(`${key}${profile ? '' : ':none'}`, textsOf(profile))
  const saving = useAction({ form: key })

  const load = async () => {
    // What was pressed before the app was closed goes out first. On a slow line the switches show what is stored until then.
    await inTime(sendLeftPresses(uid), { ms: LEFT_MS }).catch(() => {})
    const answer = await inTurn(() => loadProfile(uid)).catch(() => null)
    const copy = !answer || answer.failed ? await readCopy<Shown>(uid, COPY) : null
    setFailed(!answer || answer.failed)
    const found = copy?.value ?? answer
    // What is on the screen is never older than the copy.
    if (!found?.profile || (copy && stored.current)) return
    if (!copy) void keepCopy(uid, COPY, { profile: found.profile, marks: found.marks })
    setSavedAt(copy?.savedAt ?? null)
    stored.current = found.profile
    setProfile(Object.assign({}, found.profile, ...pressed.current.values()))
    setMarks(found.marks)
  }
  const begin = useEffectEvent(load)
  useEffect(() => {
    if (uid) begin()
  }, [uid])
  // Another phone may have changed them: nobody should take their account for private when it isn't.
  useEffect(() => (uid ? onLineBack(() => begin()) : undefined), [uid])

  useEffect(() => {
    if (!justSaved) return
    const timer = setTimeout(() => setJustSaved(false), SAVED_MS)
    return () => clearTimeout(timer)
  }, [justSaved])

  const show = (change: Partial<UserProfile>) => setProfile((now) => now && { ...now, ...change })

  /** What the server has by now. Without a connection the phone shows that, too. */
  const keepStored = (change: Partial<UserProfile>) => {
    if (!stored.current) return
    stored.current = { ...stored.current, ...change }
    void keepCopy(uid, COPY, { profile: stored.current, marks })
  }

  /** Shows what the server has of a switch. */
  const settle = async ({ column, on }: { column: PrivacyColumn; on: boolean }) => {
    const found = await readSwitches(uid)
    if (!found) return 'unknown'
    keepStored(found)
    show({ [column]: found[column], ...pressed.current.get(column) })
    return found[column] === on ? 'saved' : 'refused'
  }
  const askAgain = useEffectEvent(async (doubted: NonNullable<typeof doubt>) => {
    const outcome = await settle(doubted)
    if (outcome === 'unknown') return
    setDoubt((now) => (now === doubted ? null : now))
    if (outcome === 'saved') setError((now) => (now === 'privacy' ? null : now))
  })
  useEffect(() => {
    if (!doubt) return
    const timer = setInterval(() => askAgain(doubt), ASK_AGAIN_MS)
    return () => clearInterval(timer)
  }, [doubt])

  const fail = async (why: keyof typeof WHY) => {
    warn()
    setError(why)
    // Whoever is signed out by now, as when the account is gone, has nothing to look at.
    if ((await keptSession().catch(() => null))?.user.id !== uid) return
    // Away from its switch, the sentence has to say what it speaks of.
    noteIfLeft(why === 'privacy' ? PRIVACY_LEFT : WHY[why])
  }

  const hear = useEffectEvent((of: string, picture: Picture, isLast: boolean) => {
    if (of !== uid) return
    keepStored(picture)
    if (isLast) show(picture)
  })
  // Other effects end also while another page lies over this one.
  useInsertionEffect(() => {
    const tell = (of: string, picture: Picture, isLast: boolean) => hear(of, picture, isLast)
    const again = () => begin()
    pages.add(tell)
    openSettings.add(again)
    return () => {
      pages.delete(tell)
      openSettings.delete(again)
    }
  }, [])

  const savePicture = async (picture: Picture, isLast: () => boolean) => {
    const outcome = await save(uid, picture)
    if (outcome === 'saved') {
      for (const tell of pages) tell(uid, picture, isLast())
      return success()
    }
    if (isLast()) show({ avatar_url: stored.current?.avatar_url, avatar_mark: stored.current?.avatar_mark })
    void fail(outcome === 'paused' ? 'paused' : 'profile')
  }

  const changePicture = async (work: () => Promise<void>, isLast = () => true) => {
    setError(null)
    try {
      await work()
    } catch (problem) {
      if (!isLast()) return
      void fail(problem instanceof UnreadablePhoto ? 'photo' : 'profile')
    }
  }

  return {
    profile,
    marks,
    failed,
    savedAt,
    load,
    texts,
    /** What saves them. */
    saving,
    changed: Object.keys(texts.changes).length > 0,
    justSaved,
    uploading,
    error,

    save: () => {
      if (!uid) return
      setError(null)
      const write = async () => {
        const answer = await texts.save((changes, seen) => inTurn(() => saveTexts(uid, changes, seen)))
        // Shows what was saved, or what another phone has written.
        if (answer.state === 'ready' || (answer.state === 'failed' && answer.why === 'newer')) await load()
        return answer.state === 'failed' && pauseWords(answer) ? PAUSED : answer
      }
      void saving.run('save', write, { failed: NOT_SAVED, after: () => setJustSaved(true) })
    },

    changePhoto: async () => {
      if (picking.current || !uid) return
      picking.current = true
      let isLast = () => true
      const send = async () => {
        const url = await pickAvatar(uid, () => {
          isLast = choosePicture()
          setUploading(true)
        })
        if (url && isLast()) await savePicture({ avatar_url: url }, isLast)
      }
      await changePicture(send, () => isLast())
      if (!isLast()) return
      picking.current = false
      setUploading(false)
    },

    chooseMark: (mark: string | null) => {
      // A photo that is still on its way is dropped.
      const isLast = choosePicture()
      picking.current = false
      setUploading(false)
      const picture = { avatar_url: null, avatar_mark: mark }
      show(picture)
      return changePicture(() => savePicture(picture, isLast))
    },

    togglePrivacy: async (column: PrivacyColumn, on: boolean) => {
      if (!uid || !profile) return
      tap()
      setError(null)
      setDoubt(null)
      const press = { [column]: on }
      pressed.current.set(column, press)
      show(press)
      void keepPress(uid, column, on)
      const saved = (await save(uid, press)) === 'saved'
      const isLast = pressed.current.get(column) === press
      if (isLast) {
        pressed.current.delete(column)
        void dropPress(uid, column)
      }
      if (saved) keepStored(press)
      if (saved && isLast) show(press)
      // After an earlier press the last one says what became of it.
      if (saved || !isLast) return
      const outcome = await settle({ column, on })
      if (outcome === 'saved' || pressed.current.has(column)) return
      if (outcome === 'unknown') setDoubt({ column, on })
      show({ [column]: stored.current?.[column] })
      void fail('privacy')
    },
  }
}

export type ProfileSettings = ReturnType<typeof useProfile>
