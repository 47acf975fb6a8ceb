/*
 * Tests signing in from the outside: Supabase clients talk to a running backend over HTTP, and
 * expectations look at what they get back. Codes and links are read from the backend's own
 * `/mail/` path, where the newest mail comes first. Instead of waiting, tests move timestamps in
 * the database back with `operate`. Random addresses keep the accounts of one test apart from
 * those of another, though a few of these updates touch the rows of all accounts.
 */
import { randomUUID } from 'node:crypto'
import { createClient } from '@supabase/supabase-js'
import { newPerson, operate } from '../testing.ts'
import { totpCode, totpStep } from './totp'

const url = process.env.BACKEND_URL ?? ''

/** A phone that nobody is signed in on. */
const phone = () => client().auth

/**
 * Each client has a store of its own, so several in one process behave like separate phones. The
 * store also holds the PKCE verifier, which is why a Google sign-in can only be finished by the
 * client that began it. Automatic refreshing is off, or a refresh in the background could move a
 * session to its next turn in the middle of a test.
 */
function client() {
  const kept = new Map<string, string>()
  const storage = {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => void kept.set(key, value),
    removeItem: (key: string) => void kept.delete(key),
  }
  return createClient(url, process.env.BACKEND_KEY ?? '', {
    auth: { storage, flowType: 'pkce', autoRefreshToken: false, detectSessionInUrl: false },
  })
}

const someone = () => `${randomUUID()}@example.com`

/**
 * Takes the newest mail, so it has to be called before another one goes to the same address. A
 * mail has either a code or a link, never both, whatever the type says. If none was sent, the
 * result is undefined and reading its `code` throws.
 */
async function mailTo(email: string): Promise<{ code: string; link: string }> {
  const mails = await (await fetch(`${url}/mail/${email}`)).json()
  return mails[0]
}

const codeSentTo = async (email: string) => (await mailTo(email)).code

/**
 * Compares only the error's code, and its status if one is given; whatever else the result holds
 * is ignored.
 */
const refuses = (code: string, status?: number) =>
  expect.objectContaining({ error: expect.objectContaining(status ? { code, status } : { code }) })

describe('with a mailed code', () => {
  test('a new account is confirmed as a signup, and the code works once', async () => {
    const [email, auth] = [someone(), phone()]
    expect((await auth.signInWithOtp({ email })).error).toBeNull()
    // The first mail has only just gone out, so a second request is refused and the first code
    // stays the newest.
    expect(await auth.signInWithOtp({ email })).toEqual(refuses('over_email_send_rate_limit', 429))
    const token = await codeSentTo(email)
    // The right code under the wrong type gets the same answer as one that has ended, and isn't
    // used up: the next line still signs in with it.
    expect(await auth.verifyOtp({ email, token, type: 'email' })).toEqual(refuses('otp_expired'))
    const { data } = await auth.verifyOtp({ email, token, type: 'signup' })
    expect(data.user?.email).toBe(email)
    expect(await auth.verifyOtp({ email, token, type: 'signup' })).toEqual(refuses('otp_expired'))

    // `readEmail` trims and lowercases, so this is the same account. It is confirmed by now, so
    // its code is of type `email` and no longer `signup`.
    await auth.signInWithOtp({ email: ` ${email.toUpperCase()}` })
    expect((await auth.verifyOtp({ email, token: await codeSentTo(email), type: 'email' })).error).toBeNull()
  })

  test('an hour ends the code', async () => {
    const [email, auth] = [someone(), phone()]
    await auth.signInWithOtp({ email })
    const token = await codeSentTo(email)
    // One minute past the hour that a code lasts, counted from `sent_at`.
    await operate(`update auth.codes set sent_at = now() - interval '61 minutes' where address = $1`, [email])
    expect(await auth.verifyOtp({ email, token, type: 'signup' })).toEqual(refuses('otp_expired'))
  })

  test('a stranger’s guesses end the code, but not the next one', async () => {
    const [email, auth] = [someone(), phone()]
    // Each guess comes from a new phone, so the limit has to hang on the code or its address and
    // not on the client.
    const guess = (token: string) => phone().verifyOtp({ email, token, type: 'signup' })
    await auth.signInWithOtp({ email })
    const short = await codeSentTo(email)
    // Sent together, so that guesses counted only after they were looked at would slip through.
    // Afterwards even the right code is refused.
    await Promise.all(Array.from({ length: 40 }, () => guess('x')))
    expect(await guess(short)).toEqual(refuses('otp_expired'))

    // A minute's distance lets the next mail be sent without the rate limit refusing it.
    await operate(`update auth.codes set sent_at = now() - interval '1 minute' where address = $1`, [email])
    await auth.signInWithOtp({ email })
    const long = await codeSentTo(email)
    expect(long).toMatch(/^\d{10}$/)
    // The same 40 wrong guesses don't end the ten-digit code, so a stranger can't keep the owner
    // out by guessing.
    await Promise.all(Array.from({ length: 40 }, () => guess('x')))
    expect((await guess(long)).error).toBeNull()
  })

  test('each counts until its hour is over, however many a stranger asks for', async () => {
    const [email, auth] = [someone(), phone()]
    await auth.signInWithOtp({ email })
    const own = await codeSentTo(email)
    for (let i = 0; i < 6; i++) {
      // Moves all codes of this address by the same minute, so their distances stay. After six
      // passes the first code is six minutes old, well within its hour, and must still work at the
      // end.
      await operate(`update auth.codes set sent_at = sent_at - interval '1 minute' where address = $1`, [email])
      expect((await phone().signInWithOtp({ email })).error).toBeNull()
    }
    // Many short ones at a time would be easier to guess.
    expect(await codeSentTo(email)).toMatch(/^\d{10}$/)
    expect((await auth.verifyOtp({ email, token: own, type: 'signup' })).error).toBeNull()
  })

  test('nothing that was sent along with the request makes the tokens too long to be read', async () => {
    const [email, own] = [someone(), client()]
    // What is kept of this data ends up in the claims of the access token, which goes along in a
    // header with each request. So the long field has to be dropped while the name stays.
    await own.auth.signInWithOtp({ email, options: { data: { name: 'Amina', junk: 'x'.repeat(100_000) } } })
    const { data } = await own.auth.verifyOtp({ email, token: await codeSentTo(email), type: 'signup' })
    expect(data.user?.user_metadata).toEqual({ name: 'Amina' })
    // Reading a table sends the new access token, which shows that it is still short enough to be
    // accepted.
    expect((await own.from('habits').select('id')).error).toBeNull()
  })

  test('a forgotten password brings one, and nobody learns who has an account', async () => {
    const { email } = await newPerson()
    const ask = async (address: string) => (await phone().resetPasswordForEmail(address)).error
    // A known address, the same again at once, and an unknown one: all three get the same answer.
    // An error for the repeated one would tell that the account exists.
    expect([await ask(email), await ask(email), await ask(someone())]).toEqual([null, null, null])
    expect((await phone().verifyOtp({ email, token: await codeSentTo(email), type: 'recovery' })).error).toBeNull()
  })
})

describe('with a password', () => {
  // Sends what the form on the link's page would send.
  const answer = (link: string, password: string) =>
    fetch(link, { method: 'POST', body: new URLSearchParams({ password }) })

  test('it counts once the mail’s link was opened by whoever chose it', async () => {
    const [email, password, auth] = [someone(), 'a quiet evening', phone()]
    // Five characters, one fewer than `passwordFault` asks for.
    expect(await auth.signUp({ email, password: 'five5' })).toEqual(refuses('weak_password'))
    expect(await auth.signUp({ email: 'nobody', password })).toEqual(refuses('email_address_invalid'))
    expect((await auth.signUp({ email, password })).data.session).toBeNull()
    // Only the right password brings the hint that the mail is still waiting; a wrong one gets the
    // answer that any wrong password gets.
    expect(await auth.signInWithPassword({ email, password })).toEqual(refuses('email_not_confirmed'))
    expect(await auth.signInWithPassword({ email, password: 'another' })).toEqual(refuses('invalid_credentials'))

    const { link } = await mailTo(email)
    expect(await (await fetch(link)).text()).toContain(email)
    // Opening the link isn't enough: the password has to be typed again. A wrong one neither
    // confirms the account nor uses up the link, which works two lines further down.
    expect((await answer(link, 'another')).status).toBe(400)
    expect(await auth.signInWithPassword({ email, password })).toEqual(refuses('email_not_confirmed'))
    expect((await answer(link, password)).status).toBe(200)
    expect((await fetch(link)).status).toBe(400)
    expect((await auth.signInWithPassword({ email, password })).data.user?.email).toBe(email)
    expect(await auth.signUp({ email, password })).toEqual(refuses('user_already_exists'))
  })

  test.each(['a code', 'Google'])(
    'one that a stranger left on an address goes when its owner arrives with %s',
    async (way) => {
      const [email, password, owner] = [someone(), 'left by a stranger', phone()]
      await phone().signUp({ email, password })
      const { link } = await mailTo(email)
      if (way === 'Google') {
        await owner.signInWithIdToken({ provider: 'google', token: await googleToken(email) })
      } else {
        // Puts a minute between the sign-up's mail and the code asked for next. There is no
        // condition, so the waiting passwords of all accounts are moved.
        await operate(`update auth.new_passwords set sent_at = now() - interval '1 minute'`)
        await owner.signInWithOtp({ email })
        await owner.verifyOtp({ email, token: await codeSentTo(email), type: 'signup' })
      }
      expect((await owner.getUser()).data.user?.email).toBe(email)
      // `openSession` deletes the waiting password on any sign-in, so the stranger's link has
      // nothing left to confirm, and the password never counts.
      expect((await answer(link, password)).status).toBe(400)
      expect(await phone().signInWithPassword({ email, password })).toEqual(refuses('invalid_credentials'))
    },
  )

  test('a new one ends every other sign-in', async () => {
    const { client, email, password } = await newPerson()
    const other = phone()
    await other.signInWithPassword({ email, password })
    expect(await client.auth.updateUser({ password })).toEqual(refuses('same_password'))
    expect((await client.auth.updateUser({ password: 'a new morning' })).error).toBeNull()
    // The session that changed the password goes on. The other one is deleted, so its refresh
    // token is not found rather than already used.
    expect((await client.auth.refreshSession()).error).toBeNull()
    expect(await other.refreshSession()).toEqual(refuses('refresh_token_not_found'))
    expect(await other.signInWithPassword({ email, password })).toEqual(refuses('invalid_credentials'))
  })

  test('guesses are counted, also those sent at the same time', async () => {
    const { email, password } = await newPerson()
    // Thirty at once, and exactly ten may be looked at. `countTry` counts before the password is
    // checked; counting afterwards would let all thirty through.
    const guesses = Array.from({ length: 30 }, () => phone().signInWithPassword({ email, password: 'another' }))
    const codes = (await Promise.all(guesses)).map(({ error }) => error?.code)
    expect(codes.filter((code) => code === 'invalid_credentials')).toHaveLength(10)
    // Even the right password is refused now, until the tries are forgotten after five minutes.
    expect(await phone().signInWithPassword({ email, password })).toEqual(refuses('over_request_rate_limit'))
  })
})

/**
 * The local backend hands out an id token for whatever address it is given, so no Google account
 * is needed.
 */
async function googleToken(email: string): Promise<string> {
  const answer = await fetch(`${url}/google/id-token`, { method: 'POST', body: JSON.stringify({ email }) })
  return (await answer.json()).id_token
}

describe('with Google', () => {
  test('only its own tokens are taken', async () => {
    const token = await googleToken(someone())
    const [head, body] = token.split('.')
    // Head and body are genuine and only the signature is replaced, so the refusal must come from
    // checking it.
    expect(await phone().signInWithIdToken({ provider: 'google', token: `${head}.${body}.AAAA` })).toEqual(
      refuses('validation_failed'),
    )
    const { data } = await phone().signInWithIdToken({ provider: 'google', token })
    expect(data.session?.access_token).toBeTruthy()
    // A valid token of this backend, but made for access: it mustn't pass as one from Google.
    const ownToken = data.session?.access_token ?? ''
    expect(await phone().signInWithIdToken({ provider: 'google', token: ownToken })).toEqual(
      refuses('validation_failed'),
    )
  })

  /** Opens the page that the app's browser would, types an address and follows it back. */
  async function throughTheBrowser(auth: ReturnType<typeof phone>, fields: Record<string, string>) {
    const redirectTo = 'wendlownative://auth-callback'
    // Only builds the address to open, and stores the verifier in this client for the later
    // exchange.
    const { data } = await auth.signInWithOAuth({
      provider: 'google',
      options: { redirectTo, skipBrowserRedirect: true },
    })
    const html = await (await fetch(data.url ?? '')).text()
    // The form carries a `flow` value that ties the answer to the sign-in that was begun, so it
    // has to be read from the page and sent back.
    const flow = /name="flow" value="([^"]+)"/.exec(html)?.[1] ?? ''
    const body = new URLSearchParams({ flow, ...fields })
    // The redirect leads to the app's own scheme, which fetch can't open, so it is read from the
    // header instead of followed.
    const answer = await fetch(`${url}/auth/v1/callback`, { method: 'POST', body, redirect: 'manual' })
    const back = new URL(answer.headers.get('location') ?? '')
    expect(back.href).toMatch(/^wendlownative:\/\/auth-callback\?/)
    return back.searchParams
  }

  test('the browser brings back a code for the phone that started, once', async () => {
    const [email, auth, other] = [someone(), phone(), phone()]
    const code = (await throughTheBrowser(auth, { email })).get('code') ?? ''
    // Gives the second phone a verifier of its own, so that it is refused for a wrong one and not
    // for having none. That failed exchange must not use up the code, since the right phone comes
    // after it.
    await other.signInWithOAuth({ provider: 'google', options: { redirectTo: 'http://localhost:8081/auth-callback' } })
    expect(await other.exchangeCodeForSession(code)).toEqual(refuses('bad_code_verifier'))
    expect((await auth.exchangeCodeForSession(code)).data.user?.email).toBe(email)

    // Cancelling also returns to the app, with an error in place of a code. The code from the
    // first round is then refused because it was already exchanged.
    expect((await throughTheBrowser(auth, { cancel: '1' })).get('error')).toBe('access_denied')
    expect(await auth.exchangeCodeForSession(code)).toEqual(refuses('flow_state_not_found'))
  })

  // The second address only begins with `localhost`, and in the third `localhost` is the user name
  // while the host is `example.com`. Comparing the start of the text would let both through.
  test.each([
    'https://example.com/',
    'http://localhost.example.com/',
    'http://localhost@example.com/',
    '',
    'javascript:1',
  ])('a sign-in is never sent to "%s"', async (redirect_to) => {
    const query = new URLSearchParams({ provider: 'google', redirect_to, code_challenge: 'x' })
    expect((await fetch(`${url}/auth/v1/authorize?${query}`)).status).toBe(400)
  })
})

describe('a session', () => {
  test('gets a new refresh token each time, and ends when an old one returns', async () => {
    const { client } = await newPerson()
    const tokens = [(await client.auth.getSession()).data.session?.refresh_token ?? '']
    const refresh = (refresh_token = '') => client.auth.refreshSession({ refresh_token })
    // Leaves three tokens, say of turns 5, 6 and 7, with the session at 7 and 6 as the turn
    // before.
    for (let i = 0; i < 2; i++) tokens.push((await refresh(tokens[i])).data.session?.refresh_token ?? '')
    // The answer to the last one was lost, so the phone asks again.
    expect((await refresh(tokens[1])).error).toBeNull()
    // Two turns behind, this token is neither the current one nor the one before, so
    // `refreshSession` deletes the session. That is why the newest token isn't found afterwards.
    expect(await refresh(tokens[0])).toEqual(refuses('refresh_token_already_used'))
    expect(await refresh(tokens[2])).toEqual(refuses('refresh_token_not_found'))
  })

  test('ends when somebody else has its refresh token too, whoever asks first', async () => {
    const { client } = await newPerson()
    const stolen = (await client.auth.getSession()).data.session?.refresh_token ?? ''
    const refresh = async (refresh_token: string) => (await phone().refreshSession({ refresh_token })).data.session
    // As if each of them came back an hour later.
    const later = () => operate(`update auth.sessions set refreshed_at = refreshed_at - interval '1 hour'`)
    // Say both hold turn 5. The owner moves the session to 6; an hour later the thief's 5 still
    // counts as the one before and moves it to 7. The owner's 6 is now neither 7 nor 5, so the
    // session is deleted, and the thief's 7 finds nothing in the same round. Without the hour
    // between them, the ten seconds for simultaneous requests would give both the same turn.
    let [owner, thief] = [stolen, stolen]
    for (let turn = 0; turn < 3; turn++) {
      owner = (await refresh(owner))?.refresh_token ?? ''
      await later()
      thief = (await refresh(thief))?.refresh_token ?? ''
      await later()
    }
    expect([owner, thief]).toEqual(['', ''])
  })

  // Each pair says whether the phone that signs out, and then the other one, is still signed in.
  test.each([
    ['local', [false, true]],
    ['others', [true, false]],
    ['global', [false, false]],
  ] as const)('signing out "%s" leaves %j', async (scope, left) => {
    const { client, email, password } = await newPerson()
    const auth = phone()
    await auth.signInWithPassword({ email, password })
    // Read before signing out, because the client then forgets its session. The tokens themselves
    // haven't run out, so a refusal shows that the backend looks for the session and doesn't trust
    // the token alone.
    const tokens = [client.auth, auth].map(async (one) => (await one.getSession()).data.session?.access_token)
    const [here, there] = await Promise.all(tokens)
    await client.auth.signOut({ scope })
    const users = await Promise.all([phone().getUser(here), phone().getUser(there)])
    expect(users.map(({ data }) => data.user !== null)).toEqual(left)
  })

  test('takes the account from nobody when somebody copied it', async () => {
    const { client, id, email } = await newPerson()
    // The thief uses the very same client, just as a copied session would be used.
    const [theirs, thief] = [someone(), client.auth]
    const later = () =>
      operate(`update auth.codes set sent_at = sent_at - interval '1 minute' where user_id = $1`, [id])
    // Gives the account's address once the change is finished, and undefined while the other
    // address still has to confirm or the code is refused.
    const confirm = async (address: string, token: string) =>
      (await phone().verifyOtp({ email: address, token, type: 'email_change' })).data.session?.user.email
    await later()
    expect((await thief.updateUser({ email: theirs })).error).toBeNull()
    // The new address alone doesn't finish the change: the old one has to confirm as well, and the
    // thief can't read its mail.
    expect(await confirm(theirs, await codeSentTo(theirs))).toBeUndefined()
    expect((await thief.getUser()).data.user?.email).toBe(email)

    // The owner's own change isn't finished by what the thief has confirmed.
    const own = someone()
    await later()
    await phone().signInWithOtp({ email })
    // A sign-in code for the old address, left unused on purpose: once the address has changed, it
    // must no longer open the account.
    const token = await codeSentTo(email)
    await later()
    await client.auth.updateUser({ email: own })
    // The old address confirms first and the change is still open, so the earlier confirmation
    // from the thief's address doesn't count towards this one. Only the code sent to the new
    // address completes it.
    expect(await confirm(email, await codeSentTo(email))).toBeUndefined()
    expect(await confirm(own, await codeSentTo(own))).toBe(own)
    expect(await phone().verifyOtp({ email, token, type: 'email' })).toEqual(refuses('otp_expired'))

    // Two days is more than the one day that `isFresh` allows, so the session still stands but may
    // no longer add an authenticator or change the password.
    await operate(`update auth.sessions set created_at = created_at - interval '2 days' where user_id = $1`, [id])
    expect(await thief.mfa.enroll({ factorType: 'totp' })).toEqual(refuses('reauthentication_needed'))
    expect(await thief.updateUser({ password: 'a new morning' })).toEqual(refuses('reauthentication_needed'))
  })

  test('reaches the second step with an authenticator, whose codes work once', async () => {
    const { client, email, password } = await newPerson()
    const { mfa } = client.auth
    const { data: factor } = await mfa.enroll({ factorType: 'totp', friendlyName: 'Phone' })
    if (!factor) throw new Error('not enrolled')
    expect(factor.totp.uri).toContain(`secret=${factor.totp.secret}`)
    expect(factor.totp.qr_code).toMatch(/^data:image\/svg\+xml;utf-8,<svg/)
    // Asks for a challenge and answers it in one go, on this phone unless another is given.
    const check = (code: string, on = mfa) => on.challengeAndVerify({ factorId: factor.id, code })
    const code = totpCode(factor.totp.secret, totpStep(new Date()))
    expect(await check('000')).toEqual(refuses('mfa_verification_failed'))
    expect((await check(code)).error).toBeNull()
    expect((await mfa.getAuthenticatorAssuranceLevel()).data?.currentLevel).toBe('aal2')
    expect((await mfa.listFactors()).data?.totp).toEqual([expect.objectContaining({ friendly_name: 'Phone' })])
    // The level is stored with the session and not just in the token, so a refresh must not drop
    // it.
    await client.auth.refreshSession()
    expect((await mfa.getAuthenticatorAssuranceLevel()).data?.currentLevel).toBe('aal2')

    // A new sign-in starts at the first level, though the account now has an authenticator that
    // could lift it.
    const later = phone()
    await later.signInWithPassword({ email, password })
    expect((await later.mfa.getAuthenticatorAssuranceLevel()).data).toMatchObject({
      currentLevel: 'aal1',
      nextLevel: 'aal2',
    })
    // The code was already used in the other session; being used up counts for the authenticator,
    // not for each session.
    expect(await check(code, later.mfa)).toEqual(refuses('mfa_verification_failed'))
    // A password alone mustn't be enough to remove the second step.
    expect(await later.mfa.unenroll({ factorId: factor.id })).toEqual(refuses('insufficient_aal'))
    const stranger = await newPerson()
    // For another account the factor doesn't exist at all, so the answer differs from that for a
    // wrong code.
    expect(await check(code, stranger.client.auth.mfa)).toEqual(refuses('mfa_factor_not_found'))
  })
})
