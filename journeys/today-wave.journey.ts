import assert from 'node:assert/strict'
import { fillAll } from '../scripts/sample/all-records.ts'
import { atRest, settled } from '../scripts/tools/phone.ts'
import { journey } from './stage.ts'

const DAY_MS = 86_400_000
/**
 * All cards together; one more asks within what the others ask, see docs/new-feature.md. On a busy machine two cards that
 * come into view together sometimes ask apart, so there is room for three more than the 24 that it takes.
 */
const MOST_REQUESTS = 27
const MOST_AFTER_A_TICK = 5
/** See docs/kits.md. */
const HIGHEST_CARD = 320

journey('Somebody who uses everything gets Today in one wave, and a tick asks for little', async (stage) => {
  const { page, person, open, see } = stage
  const now = Date.now()
  const days = Array.from({ length: 21 }, (_, at) => new Date(now - (20 - at) * DAY_MS).toLocaleDateString('sv'))
  await fillAll(person, days)

  const asked: string[] = []
  page.on('request', (request) => {
    const path = /\/(?:rest|functions)\/v1\/.*/.exec(request.url())?.[0]
    // Once on a new phone, and only when Today is at rest, the menu asks which features the server has.
    if (path?.endsWith('?select=*&limit=0')) return
    if (path && request.method() !== 'OPTIONS') asked.push(`${request.method()} ${path.slice(0, 120)}`)
  })
  await open('/')
  await see(/^Good afternoon/)
  await page.mouse.move(200, 400)
  const last = page.getByText('Recent', { exact: true })
  // Cards are drawn as the view nears them.
  while (!(await last.isVisible())) {
    await page.mouse.wheel(0, 1200)
    await settled(page)
  }
  await atRest(page)
  assert.ok(asked.length <= MOST_REQUESTS, `Today asked ${asked.length} times:\n${asked.join('\n')}`)

  const heights = await last.evaluate((text) => {
    let row: Element = text
    while (row.parentElement && row.parentElement.children.length < 12) row = row.parentElement
    // On a new phone the first cards come together, in a frame of their own.
    const isFrame = ({ textContent }: Element) => /Your streak.*How are you right now/s.test(textContent ?? '')
    const cards = [...(row.parentElement?.children ?? [])].flatMap((it) => (isFrame(it) ? [...it.children] : it))
    return cards.map((card) => ({ height: card.clientHeight, text: card.textContent?.slice(0, 40) }))
  })
  assert.ok(heights.length >= 12, 'The cards were not found')
  assert.deepEqual(
    heights.filter(({ height }) => height > HIGHEST_CARD),
    [],
  )

  asked.length = 0
  await page.getByRole('checkbox', { name: 'No phone in bed', exact: true }).first().click()
  await atRest(page)
  assert.ok(asked.length <= MOST_AFTER_A_TICK, `A tick asked ${asked.length} times:\n${asked.join('\n')}`)
})
