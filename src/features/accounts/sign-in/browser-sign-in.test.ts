import { newPerson } from '../../../../backend/testing'

const origin = 'http://127.0.0.1'

// The page that the app would stand in: its address is where a sign-in comes back to.
Object.assign(globalThis, { location: new URL(origin) })
const { backend } = require('@/core/data/backend') as typeof import('@/core/data/backend')
const { completeAuthFromUrl, completeSignIn, forgetBrowserSignIn, startBrowserSignIn } =
  require('./browser-sign-in') as typeof import('./browser-sign-in')

const signedIn = async () => (await backend.auth.getSession()).data.session?.user.email ?? null

/** What a person does on the provider's page, and the link that leads back to the app. */
async function chooseAccount(email: string): Promise<string> {
  const { address } = await startBrowserSignIn()
  const page = await (await fetch(address ?? '')).text()
  const flow = /name="flow" value="([^"]+)"/.exec(page)?.[1] ?? ''
  const answer = await fetch(new URL('/auth/v1/callback', address ?? ''), {
    method: 'POST',
    body: new URLSearchParams({ flow, email }),
    redirect: 'manual',
  })
  return answer.headers.get('location') ?? ''
}

beforeEach(() => backend.auth.signOut({ scope: 'local' }))

test('a link signs in only the sign-in that this phone has started, and only once', async () => {
  const link = await chooseAccount('noor@example.com')
  const code = new URL(link).search

  await completeAuthFromUrl(`${origin}/join/abc${code}`)
  await completeAuthFromUrl(`${origin}/auth-callback?code=%E0%A4%A`)
  expect(await signedIn()).toBeNull()

  await completeAuthFromUrl(link)
  expect(await signedIn()).toBe('noor@example.com')

  await backend.auth.signOut({ scope: 'local' })
  await completeAuthFromUrl(`${link}&again=1`)
  expect(await signedIn()).toBeNull()
})

test('a link that comes twice at once is one sign-in', async () => {
  const link = await chooseAccount('sam@example.com')
  const both = await Promise.all([completeSignIn(link), completeSignIn(link)])
  expect(both).toEqual([{ kind: 'signed_in' }, { kind: 'signed_in' }])
})

test("somebody else's tokens in a link sign nobody in, also while a browser sign-in is under way", async () => {
  const { session } = (await (await newPerson()).client.auth.getSession()).data
  const own = await chooseAccount('kim@example.com')
  await completeAuthFromUrl(
    `${origin}/auth-callback#access_token=${session?.access_token}&refresh_token=${session?.refresh_token}`,
  )
  expect(await signedIn()).toBeNull()
  await completeAuthFromUrl(own)
  expect(await signedIn()).toBe('kim@example.com')
})

test("no link takes the place of whoever is signed in, or comes after a sign-in's time", async () => {
  const me = await newPerson()
  // They turned back in the browser, and signed in with a password.
  const left = await chooseAccount('lee@example.com')
  await backend.auth.signInWithPassword(me)
  await completeAuthFromUrl(left)
  expect(await signedIn()).toBe(me.email)

  await forgetBrowserSignIn()
  await backend.auth.signOut({ scope: 'local' })
  await completeAuthFromUrl(`${left}&left=1`)
  expect(await signedIn()).toBeNull()

  const late = await chooseAccount('lee@example.com')
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 600_000)
  await completeAuthFromUrl(late)
  clock.mockRestore()
  expect(await signedIn()).toBeNull()
})

test('somebody who says no to the provider is told that it was not finished', async () => {
  await startBrowserSignIn()
  expect(await completeSignIn(`${origin}/auth-callback?error=access_denied`)).toEqual({ kind: 'unfinished' })
})
