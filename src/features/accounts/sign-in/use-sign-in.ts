import { useEffect, useRef, useState } from 'react'
import { onlyDigits } from '@/core/numbers'
import { doorCleared, wasShutOut } from '@/core/session/door'
import { forgetCompletion, lastCompletion } from './browser-sign-in'
import { isCode, isEmail, isPassword, type Mode, plainError } from './sign-in-rules'
import { completionSentence, createAccount, sendCode, signIn, signInWithGoogle, verifyCode } from './sign-in-store'

type Work = 'google' | 'mail' | 'code' | 'password'

const forgetDeletedPeople = () => import('../deletion/unfinished').then((leaving) => leaving.finishDeletions(''))

/** What the sign-in screen holds and does. A success needs nothing more: the new session leads on. */
export function useSignIn() {
  const [email, setEmail] = useState('')
  const [password, setPassword] = useState('')
  const [code, setCode] = useState('')
  const [mode, setMode] = useState<Mode>('start')
  const [creating, setCreating] = useState(false)
  const [busy, setBusy] = useState<Work | null>(null)
  const [error, setError] = useState<string | null>(null)
  const [info, setInfo] = useState<string | null>(() => (wasShutOut() ? 'login.shutOut' : null))
  /** Until it is known that the account is still there, nobody is told to sign in to it. */
  const [isSettled, setSettled] = useState(false)
  const running = useRef(false)
  /** The account that was made here, or may have been where no answer came, and waits for its mail. */
  const made = useRef<{ address: string; password: string } | null>(null)
  /** The address whose last code was refused. */
  const refused = useRef<string | null>(null)

  // The link that a browser sign-in comes back by leads to this screen again while it is being finished, and when it didn't work.
  // Nobody signs in in another way meanwhile, or the late answer would take their place.
  useEffect(() => {
    const completing = lastCompletion()
    if (!completing) return
    running.current = true
    setBusy('google')
    completing
      .then(
        (completion) => completion.kind !== 'ignored' && setError(completionSentence(completion)),
        () => {},
      )
      .finally(() => {
        running.current = false
        setBusy(null)
      })
  }, [])

  // A deletion that was cut off may have ended the sign-in before this phone could forget the person. Then no other phone did.
  useEffect(() => {
    doorCleared()
      .then(forgetDeletedPeople)
      .then((isGone) => isGone && setInfo(null))
      .catch(() => {})
      .finally(() => setSettled(true))
  }, [])

  /** One request at a time; a second press meanwhile does nothing. */
  const run = async (work: Work, request: () => Promise<string | null>): Promise<boolean> => {
    if (running.current) return false
    running.current = true
    forgetCompletion()
    setBusy(work)
    setError(null)
    const sentence = await request().catch(plainError)
    running.current = false
    setBusy(null)
    setError(sentence)
    return sentence === null
  }

  /** How often another card was opened: a code that was asked for before that opens its own no more. */
  const turns = useRef(0)
  const goTo = (next: Mode, create = false) => {
    turns.current += 1
    setMode(next)
    setCreating(create)
    setError(null)
  }

  const address = email.trim()
  return {
    email,
    setEmail,
    password,
    setPassword,
    code,
    setCode: (typed: string) => setCode(onlyDigits(typed)),
    mode,
    creating,
    busy,
    error,
    info: info === 'login.shutOut' && !isSettled ? null : info,
    canSend: isEmail(email),
    canVerify: isCode(code),
    canSubmit: isEmail(email) && isPassword(password),
    goTo,

    google: async () => {
      setInfo(null)
      await run('google', signInWithGoogle)
    },

    sendCode: async () => {
      if (!isEmail(email)) return
      setInfo(null)
      let hasCode = false
      const turn = turns.current
      const isSent = await run('mail', async () => {
        const sent = await sendCode(address, refused.current === address)
        hasCode = sent.hasCode
        return sent.error
      })
      if (turn !== turns.current) return
      if (hasCode) setMode('code')
      if (!isSent) return
      refused.current = null
      setInfo('login.codeSent')
    },

    verifyCode: async () => {
      if (!isCode(code)) return
      const chosen = made.current?.address === address ? made.current.password : null
      if (!(await run('code', () => verifyCode(address, code.trim(), chosen)))) refused.current = address
    },

    otherEmail: () => {
      goTo('start')
      setCode('')
      setInfo(null)
    },

    submitPassword: async () => {
      if (!isEmail(email) || !isPassword(password)) return
      setInfo(null)
      const done = await run('password', async () => {
        const sentence = await (creating ? createAccount : signIn)(address, password)
        if (creating && (sentence === null || sentence === 'login.err.offline')) made.current = { address, password }
        return sentence
      })
      if (done && creating) setInfo('login.created')
    },
  }
}

export type SignIn = ReturnType<typeof useSignIn>
