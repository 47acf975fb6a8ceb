import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { clearDraft, readDraft, writeDraft } from '@/core/data/drafts'
import { useT } from '@/core/look/texts'
import { useSession } from '@/core/session/session'
import { greetAs, loadProfile as refreshToday } from '@/features/today/today-store'
import { askBeforeLeaving } from '@/platform/leaving'
import { isAvatarMark } from '@/ui/avatar'
import { endTaps } from '@/ui/double-taps'
import { select, success, warn } from '@/ui/haptics'
import { useLeftNote } from '@/ui/screen-kit'
import { loadProfile, saveProfile } from '../profile-store'
import {
  type Answers,
  chosenBefore,
  chosenHabits,
  habitRows,
  knownJourneys,
  NO_ANSWERS,
  nextHandle,
  normalHandle,
  profileOf,
} from './onboarding-rules'
import { addFirstHabits } from './onboarding-store'
import { useHandleCheck } from './use-handle-check'
import { usePhoto } from './use-photo'

export const LAST_STEP = 4
export const READY = 5
const HANDLE_STEP = 1

/** What the phone keeps of a welcome that was begun: it may end the app while somebody reads a mail or picks a photo. */
type Begun = { given: Partial<Answers>; step: number }

/** What a new person has answered, and how it is kept. The server hears nothing before the last step's button. */
export function useOnboarding() {
  const { session } = useSession()
  const uid = session?.user.id ?? ''
  const email = session?.user.email ?? ''
  const t = useT()
  const [{ step, backward }, setPlace] = useState({ step: 0, backward: false })
  const [answers, setAnswers] = useState(NO_ANSWERS)
  const [before, setBefore] = useState({ handle: '', photo: false })
  /** Whether the server stores drawn marks; null until it has answered. */
  const [marks, setMarks] = useState<boolean | null>(null)
  const [saving, setSaving] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const [habitsFailed, setHabitsFailed] = useState(false)
  const own = useRef(new Set<keyof Answers>())
  const [isAnswered, setAnswered] = useState(false)
  const isUnsaved = isAnswered && step < READY
  useEffect(() => (isUnsaved ? askBeforeLeaving() : undefined), [isUnsaved])

  const key = `wendlow:welcome:draft:${uid}`
  useEffect(() => {
    if (!isUnsaved) return
    const given = Object.fromEntries([...own.current].map((one) => [one, answers[one]]))
    void writeDraft<Begun>(key, { given, step })
  }, [isUnsaved, key, answers, step])

  const handle = useHandleCheck(uid, answers.handle, before.handle)

  // What the welcome fills in by itself must be free: nobody chose it.
  const isMade = () => !before.handle && !own.current.has('handle')
  const pickAnother = useEffectEvent(() => {
    if (isMade()) setAnswers((now) => ({ ...now, handle: nextHandle(now.handle) }))
  })
  useEffect(() => {
    if (handle.status === 'taken') pickAnother()
  }, [handle.status])

  const change = (given: Partial<Answers>) => {
    for (const key of Object.keys(given)) own.current.add(key as keyof Answers)
    setAnswered(true)
    setAnswers((now) => ({ ...now, ...given }))
  }

  const rename = (name: string) => {
    // Until somebody picks a username themselves, it follows the name.
    const follows = !before.handle && !own.current.has('handle')
    own.current.add('name')
    setAnswered(true)
    setAnswers((now) => ({ ...now, name, ...(follows && { handle: normalHandle(name) }) }))
  }

  const goOn = useEffectEvent((begun: Begun | null) => {
    if (!begun || own.current.size > 0) return
    const { name, ...given } = begun.given
    if (name !== undefined) rename(name)
    change(given)
    setPlace({ step: begun.step, backward: false })
  })
  useEffect(() => {
    let live = true
    void readDraft<Begun>(key).then((begun) => live && goOn(begun))
    return () => {
      live = false
    }
  }, [key])

  // The end of the welcome shows no errors, and nor does what comes after it.
  const noteIfLeft = useLeftNote(step < READY && !saving)
  const photoFailed = () => {
    setError('onb.err.photo')
    noteIfLeft(t('onb.err.photo'))
  }
  const photo = usePhoto(uid, (url) => change({ photo: url, mark: null }), photoFailed)

  /** Fills in what the account knows already, and never over what was answered meanwhile. */
  const fill = useEffectEvent((known: Partial<Answers>) =>
    setAnswers((now) => ({
      ...now,
      ...Object.fromEntries(Object.entries(known).filter(([key]) => !own.current.has(key as keyof Answers))),
    })),
  )

  useEffect(() => {
    if (!uid) return
    let live = true
    loadProfile(uid)
      .then(({ profile, marks }) => {
        if (!live) return
        setMarks(marks)
        if (!profile) return
        const { name, handle } = chosenBefore(profile, email)
        setBefore({ handle, photo: !!profile.avatar_url })
        fill({
          ...(name && { name }),
          ...(handle && { handle }),
          photo: profile.avatar_url,
          mark: !profile.avatar_url && isAvatarMark(profile.avatar_mark) ? profile.avatar_mark : null,
          journeys: knownJourneys(profile.journey_types),
          visibility: profile.is_private === false ? 'all' : 'me',
          suggestCircles: profile.match_opt_in === true,
        })
      })
      .catch(() => live && setMarks(false))
    return () => {
      live = false
    }
  }, [uid, email])

  const go = (to: number) => {
    endTaps()
    setPlace({ step: to, backward: to < step })
    setError(null)
  }

  const save = async () => {
    if (saving || !uid) return
    setSaving(true)
    setError(null)
    const outcome = await saveProfile(uid, profileOf(answers, { marks: !!marks, hadPhoto: before.photo })).catch(
      () => 'failed' as const,
    )
    if (outcome !== 'saved') {
      setSaving(false)
      warn()
      if (outcome === 'taken') handle.isTaken()
      setError(outcome === 'taken' ? 'onb.err.taken' : 'onb.err.save')
      return
    }
    // A photo on a slow line isn't waited for, and isn't lost either.
    photo.arrival().then(async (url) => {
      if (!url || url === answers.photo) return
      const change = { avatar_url: url, ...(marks && { avatar_mark: null }) }
      if ((await saveProfile(uid, change).catch(() => 'failed')) !== 'saved') photoFailed()
    })
    const habits = chosenHabits(answers)
    if (habits.length > 0) {
      const added = await addFirstHabits(habitRows(uid, habits, (key) => t(`onb.habit.${key}`)))
      setHabitsFailed(!added)
    }
    await greetAs(uid, { display_name: answers.name.trim(), avatar_url: answers.photo, avatar_mark: answers.mark })
    refreshToday(uid).catch(() => {})
    setSaving(false)
    success()
    go(READY)
    void clearDraft(key)
  }

  const forward = () => (step === LAST_STEP ? save() : go(step + 1))
  const answered = [
    answers.name.trim() !== '',
    handle.status === 'available' || handle.status === 'unsure',
    answers.journeys.length > 0,
  ]
  const mayGoOn = !saving && (answered[step] ?? true)

  return {
    step,
    backward,
    answers,
    marks,
    handleStatus: handle.status,
    photo,
    saving,
    error,
    habitsFailed,
    change,

    rename,

    chooseMark: (mark: string | null) => {
      select()
      photo.drop()
      change({ mark, photo: null })
    },

    back: () => {
      if (saving) return
      // "Go back a step and pick another": that step is the username's.
      go(error === 'onb.err.taken' ? HANDLE_STEP : Math.max(0, step - 1))
    },

    mayGoOn,
    forward,
    /** The keyboard's own way on. */
    onEnter: () => {
      if (mayGoOn) forward()
    },
  }
}

export type Onboarding = ReturnType<typeof useOnboarding>
