import { router } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useSession } from '@/core/session/session'
import { useStepBack } from '@/core/use-step-back'
import { askBeforeLeaving } from '@/platform/leaving'
import { endTaps } from '@/ui/double-taps'
import { success, warn } from '@/ui/haptics'
import { PrintedButton } from '@/ui/notebook-kit'
import { PhotoButton } from '../picture-choice'
import { loadProfile, saveProfile } from '../profile-store'
import { AnswerField } from './answer-field'
import { HANDLE_MAX, HANDLE_MIN, normalHandle } from './onboarding-rules'
import { StepPage } from './step-page'
import { useHandleCheck } from './use-handle-check'
import { usePhoto } from './use-photo'

const QUESTIONS = [
  {
    kicker: 'YOUR NAME',
    title: 'What should we call you?',
    line: 'This is the name that shows up across Wendlow.',
  },
  { kicker: 'PICK A HANDLE', title: 'Choose your username', line: 'Your handle is how friends find you.' },
  {
    kicker: 'ALMOST THERE',
    title: 'Add a short bio',
    line: 'Optional. A line about you, which you can always change later.',
  },
]
const LAST = QUESTIONS.length - 1
const BIO_MAX = 160

/** The earlier, shorter welcome. */
export function OnboardingV1() {
  const uid = useSession().session?.user.id ?? ''
  const look = useNotebook()
  const [{ step, backward }, setPlace] = useState({ step: 0, backward: false })
  const [form, setForm] = useState({ name: '', handle: '', bio: '', photo: null as string | null })
  const [own, setOwn] = useState('')
  const [saving, setSaving] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const edited = useRef(false)
  const [isAnswered, setAnswered] = useState(false)
  useEffect(() => (isAnswered ? askBeforeLeaving() : undefined), [isAnswered])
  const check = useHandleCheck(uid, form.handle, own)
  const change = (given: Partial<typeof form>) => {
    edited.current = true
    setAnswered(true)
    setForm((now) => ({ ...now, ...given }))
  }
  const photo = usePhoto(
    uid,
    (url) => change({ photo: url }),
    () => {},
  )

  useEffect(() => {
    if (!uid) return
    let live = true
    loadProfile(uid).then(
      ({ profile }) => {
        if (!live || !profile) return
        const handle = normalHandle(profile.username)
        setOwn(handle)
        // Whoever has begun to write meanwhile keeps what they wrote.
        if (!edited.current)
          setForm({ name: profile.display_name, handle, bio: profile.bio ?? '', photo: profile.avatar_url })
      },
      () => {},
    )
    return () => {
      live = false
    }
  }, [uid])

  const go = (to: number) => {
    endTaps()
    setPlace({ step: to, backward: to < step })
    setError(null)
  }
  const back = () => {
    if (!saving) go(Math.max(0, step - 1))
  }
  useStepBack(step > 0, back)

  const finish = async () => {
    setSaving(true)
    setError(null)
    const outcome = await saveProfile(uid, {
      display_name: form.name.trim(),
      username: form.handle,
      bio: form.bio.trim(),
      ...(form.photo && { avatar_url: form.photo }),
    }).catch(() => 'failed' as const)
    setSaving(false)
    if (outcome === 'saved') {
      success()
      router.replace('/')
      return
    }
    warn()
    if (outcome === 'taken') check.isTaken()
    setError(outcome === 'taken' ? 'That handle just got taken. Try another.' : "That didn't save. Try again.")
  }

  const named = form.name.trim() !== ''
  const handled = form.handle.length >= HANDLE_MIN && check.status !== 'taken' && check.status !== 'checking'
  const mayGoOn = !saving && uid !== '' && [named, handled, named && handled][step] === true
  const forward = () => (step === LAST ? finish() : go(step + 1))
  const onEnter = () => {
    if (mayGoOn) forward()
  }

  return (
    <StepPage
      step={step}
      count={QUESTIONS.length}
      backward={backward}
      onBack={back}
      question={QUESTIONS[step] as (typeof QUESTIONS)[number]}
      error={error}
      foot={
        <PrintedButton
          label={step === LAST ? 'Get started' : 'Continue'}
          icon={step === LAST ? 'checkmark' : 'arrow-forward'}
          disabled={!mayGoOn}
          loading={saving}
          onPress={forward}
        />
      }
    >
      {step === 0 && (
        <>
          <PhotoButton
            photo={form.photo}
            mark={null}
            name={form.name.trim() || form.handle}
            size={104}
            label="Add a photo (optional)"
            uploading={photo.uploading}
            onPress={photo.pick}
          />
          <Text style={face(look, 'medium', 14, { ...styles.under, color: look.inkSoft })}>Add a photo (optional)</Text>
          <AnswerField
            label="Display name"
            value={form.name}
            onChangeText={(name) => change({ name })}
            placeholder="Your name"
            maxLength={60}
            autoCapitalize="words"
            returnKeyType="next"
            submitBehavior="submit"
            onSubmitEditing={onEnter}
          />
        </>
      )}
      {step === 1 && (
        <AnswerField
          label="Username"
          status={<Status status={check.status} />}
          before="@"
          hint={
            form.handle.length > 0 && form.handle.length < HANDLE_MIN
              ? 'At least 3 characters, lowercase letters, numbers, or _.'
              : undefined
          }
          refused={check.status === 'taken'}
          value={form.handle}
          onChangeText={(text) => change({ handle: normalHandle(text) })}
          placeholder="username"
          maxLength={HANDLE_MAX}
          autoCapitalize="none"
          autoCorrect={false}
          returnKeyType="next"
          submitBehavior="submit"
          onSubmitEditing={onEnter}
        />
      )}
      {step === LAST && (
        <AnswerField
          label="Bio (optional)"
          status={
            <Text style={face(look, 'medium', 12.5, { color: look.inkSoft })}>
              {form.bio.length}/{BIO_MAX}
            </Text>
          }
          value={form.bio}
          onChangeText={(bio) => change({ bio })}
          placeholder="A line about you"
          maxLength={BIO_MAX}
          multiline
        />
      )}
    </StepPage>
  )
}

function Status({ status }: { status: string }) {
  const look = useNotebook()
  const words: Record<string, [string, string]> = {
    checking: ['checking…', look.inkFaint],
    available: ['✓ available', look.green],
    taken: ['taken', look.danger],
  }
  const [text, color] = words[status] ?? ['', look.inkFaint]
  return (
    <Text aria-live="polite" style={face(look, 'semibold', 13, { color, lineHeight: 15 })}>
      {text}
    </Text>
  )
}

const styles = StyleSheet.create({
  under: { marginTop: 10, marginBottom: 18, lineHeight: 20, textAlign: 'center' },
})
