import assert from 'node:assert/strict'
import { operate } from '../backend/testing.ts'
import { hold } from './finger.ts'
import { until } from './notices.ts'
import { journey, type Stage } from './stage.ts'

/** Counts how often a voice is played on this phone. */
async function countVoices({ page }: Stage) {
  await page.addInitScript(() => {
    const play = HTMLMediaElement.prototype.play
    Object.assign(window, { voices: 0 })
    HTMLMediaElement.prototype.play = function () {
      ;(window as unknown as { voices: number }).voices += 1
      return play.call(this)
    }
  })
}
const voicesOf = ({ page }: Stage) => page.evaluate(() => (window as unknown as { voices: number }).voices)

/** Long enough to be sent. It begins with "1 s". */
const TALKED = '2 s of 1:00'
const VOICE = /, \d+ s,/

const holdAndTalk = ({ page }: Stage) => hold(page.getByRole('button', { name: 'Hold to talk' }), TALKED)

journey('What is said into the walkie without a connection is heard once, whatever is open by then', async (ada) => {
  const ben = await ada.another('Ben')
  const { data } = await ada.person.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  await ben.person.client.rpc('join_circle', { code: data?.join_code })
  const chat = `/chat/${data?.id}?kind=circle&title=Crew`
  await countVoices(ben)
  await ben.open(`${chat}&walkie=1`)
  await ben.see('No walkie notes yet. Hold the button to say something.')

  await ada.open(chat)
  await ada.press('Walkie')
  await ada.see('No walkie notes yet. Hold the button to say something.')
  await ada.page.getByRole('button', { name: 'Hold to talk' }).click({ delay: 100 })
  await ada.see('Hold to talk, then let go to send.')
  await ada.offline()
  await holdAndTalk(ada)
  await ada.see("Couldn't send yet. It's saved and will go when you're back online.")
  await ada.see('1 note waiting to send.')
  await ada.online()
  await ada.open('/')

  await ben.page.getByRole('button', { name: VOICE }).waitFor()

  // One tap begins and another ends. Whoever manages the circle says how long notes stay.
  await ada.open(`${chat}&walkie=1`)
  await ada.press('Use tap to talk')
  await ada.press('Tap to talk')
  await ada.see(TALKED)
  await ada.press('Stop and send')
  await ada.page
    .getByRole('button', { name: /^You, / })
    .nth(1)
    .waitFor()
  // Whoever closes it while they speak has said it, too.
  await ada.press('Tap to talk')
  await ada.see(TALKED)
  await ada.offline()
  await ada.page.keyboard.press('Escape')
  await ada.page.getByRole('heading', { name: 'Walkie' }).waitFor({ state: 'detached' })
  await ada.see("Couldn't send yet. It's saved and will go when you're back online.")
  await ada.online()
  await ada.press('Walkie')
  await ada.page
    .getByRole('button', { name: /^You, / })
    .nth(2)
    .waitFor()
  await ada.press('7 days')
  await ben.page.getByRole('button', { name: VOICE }).nth(2).waitFor()
  await until(
    () => voicesOf(ben),
    (count) => count === 3,
  )
  await ben.see('Nothing playing')

  // Taken back, it is gone for the others too.
  await hold(ada.page.getByRole('button', { name: /^You, / }).first(), 'Remove this walkie note?')
  await ada.press(/^Remove$/)
  await ada.page
    .getByRole('button', { name: /^You, / })
    .nth(2)
    .waitFor({ state: 'detached' })
  await ben.page.getByRole('button', { name: VOICE }).nth(2).waitFor({ state: 'detached' })
  assert.equal(await voicesOf(ben), 3)
})

journey(
  'A voice that somebody blocked never starts by itself, and is gone for them once they report it',
  async (ada) => {
    const ben = await ada.another('Ben')
    const { data } = await ada.person.client
      .rpc('create_circle_v2', { circle_name: 'Crew' })
      .single<{ id: string; join_code: string }>()
    await ben.person.client.rpc('join_circle', { code: data?.join_code })
    await ben.person.client.from('blocks').insert({ blocked_id: ada.person.id })
    const walkie = `/chat/${data?.id}?kind=circle&title=Crew&walkie=1`
    await countVoices(ben)
    await ben.open(walkie)
    await ben.see('Notes are kept for 30 days.')
    await ada.open(walkie)
    await ada.see(/^No walkie notes yet/)
    const { supabaseUrl: url } = ada.person.client as unknown as { supabaseUrl: string }
    await operate('update accounts set terms_accepted_at = null where id = $1', [ada.person.id], url)
    await holdAndTalk(ada)
    await ada.see('Saved. It goes once you agree to the community guidelines.')
    await ada.press('I agree')
    await ben.page.getByRole('button', { name: VOICE }).waitFor()

    await ben.press(/^Report this walkie note from/)
    await ben.press(/^Harassment or bullying/)
    await ben.press(/^Report$/)
    await ben.press('Done')
    await ben.see(/^No walkie notes yet/)
    await ada.page.getByRole('button', { name: /^You, / }).waitFor()
    assert.equal(await voicesOf(ben), 0)
  },
)
