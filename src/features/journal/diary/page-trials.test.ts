import { playAll, trialsMs } from '@/core/data/long-words/two-phones'
import { isoDay } from '@/core/days'
import { operate, type Person } from '../../../../backend/testing'

jest.mock('@/platform/app-state', () => ({ onAppState: () => () => {}, isInFront: () => true }))
// A phone has one window. Here all share the locks of one browser, and an app that was ended would hold them for ever.
jest.mock('@/platform/tabs', () => ({
  tabName: async () => '',
  inTurnWithTabs: (_: string, step: () => unknown) => step(),
}))
// A build that keeps writes for later.
process.env.EXPO_PUBLIC_OFFLINE_WRITES = '1'

const date = isoDay(new Date())

function load(me: Person) {
  const outbox: typeof import('@/core/data/outbox') = require('@/core/data/outbox')
  const { pageOf, showPage }: typeof import('./open-pages') = require('./open-pages')
  const { toggleShared }: typeof import('./page-actions') = require('./page-actions')
  const { savePage }: typeof import('./page-saving') = require('./page-saving')
  const { sendPage }: typeof import('./page-sending') = require('./page-sending')
  const { isLocked }: typeof import('./page-state') = require('./page-state')
  const { unsavedDays }: typeof import('./unsaved-days') = require('./unsaved-days')
  outbox.registerSender('diary_page', sendPage)

  const show = () => {
    const page = pageOf(me.id, date)
    const close = showPage(page)
    const isOpen = () => page.state().versions === 'open'
    return {
      isReady: () => isOpen() || !isLocked(page.state()),
      load: page.load,
      text: page.text,
      type: page.type,
      isOpen,
      // The page shows it.
      other: page.text,
      takeMine: page.takePhoneVersion,
      save: async () => (await savePage(page)) !== null,
      more: [() => toggleShared(page), () => page.edit({ mood: page.state().mood === 'calm' ? 'happy' : 'calm' })],
      close,
    }
  }
  const waits = async () => (await outbox.outboxOf(me.id)).filter(({ held }) => !held)
  return {
    show,
    async send() {
      for (let tries = 0; tries < 100 && (await waits()).length > 0; tries += 1) {
        await outbox.flushOutbox(me.id)
        await new Promise((done) => setTimeout(done, 20))
      }
    },
    kept: async () => [...(await unsavedDays(me.id)), ...(await waits()).map(({ key }) => `waits: ${key}`)],
  }
}

jest.setTimeout(trialsMs())

test('on two phones, over bad lines and without any, no word of a page gets lost', async () => {
  const faults = await playAll({
    load,
    stored: async ({ id }) =>
      (await operate<{ content: string }>('select content from journal_entries where user_id = $1', [id]))[0]?.content,
  })
  expect(faults).toEqual([])
})
