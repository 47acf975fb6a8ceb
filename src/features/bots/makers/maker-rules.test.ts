/*
 * Checks the wording and the filtering behind the bots page with plain records, without rendering
 * a component. The cases start from one new bot or a directory of three and change just what
 * matters to them.
 */
import { apiBase, apiReference } from './api-reference'
import type { Bot, DirectoryBot } from './maker-records'
import { filtered, listingLine, statusLine, webhookLine } from './maker-rules'

/**
 * Active, with every optional field null, so that each case has to name only the fields that
 * differ.
 */
const NEW: Bot = {
  id: 'a',
  username: 'mood_helper_bot',
  name: 'Mood helper',
  description: null,
  tokenPrefix: 'wb_3f',
  webhookUrl: null,
  webhookPausedAt: null,
  status: 'active',
  stoppedReason: null,
  requestedAt: null,
  category: null,
  listedAt: null,
  note: null,
}
/**
 * The rules ask whether a date is there, not which one it is, so one serves for all.
 */
const AT = '2026-05-01T08:00:00Z'

// Each row gives a name, the changed fields, the status line and the listing line. The fields
// overlap on purpose: a bot with both requestedAt and a note has to read as waiting, since a
// request outranks an older refusal.
test.each<[string, Partial<Bot>, string, string]>([
  ['new', {}, 'Working', 'Not in Find a bot. People can still open it by its name.'],
  [
    'listed and paused',
    { status: 'paused', requestedAt: AT, listedAt: AT, category: 'fun' },
    '! Paused',
    "Listed in Find a bot under Fun. It shows there only while it's working.",
  ],
  ['listed under a category of a newer app', { listedAt: AT }, 'Working', 'Listed in Find a bot under Other.'],
  [
    'asked again after a refusal',
    { requestedAt: AT, category: 'health', note: 'Too vague' },
    'Working',
    'Waiting for Wendlow to look at it, under Health and fitness.',
  ],
  [
    'refused, its token revoked',
    { status: 'revoked', note: 'Too vague' },
    '! Token revoked: make a new one to use it again',
    '! Not listed: Too vague',
  ],
  [
    'stopped',
    { status: 'stopped', stoppedReason: 'It sold things.' },
    '! Stopped by Wendlow: It sold things.',
    'Not in Find a bot. People can still open it by its name.',
  ],
])('a bot that is %s says so', (_name, changes, status, listing) => {
  const said = [statusLine, listingLine].map((line) => line({ ...NEW, ...changes }))
  // A leading "! " stands for isProblem, so a right text in the wrong colour fails too.
  expect(said.map(({ text, isProblem }) => `${isProblem ? '! ' : ''}${text}`)).toEqual([status, listing])
})

test('a webhook that was paused says how it goes on, whatever its address', () => {
  // Has both an address and a pause, to show that the pause wins.
  const paused = webhookLine({ ...NEW, webhookUrl: 'https://bot.example', webhookPausedAt: AT })
  expect(paused).toMatchObject({ text: expect.stringContaining('Set it again with setWebhook'), isProblem: true })
  expect(webhookLine({ ...NEW, webhookUrl: 'https://bot.example' }).text).toBe('Webhook: https://bot.example')
})

test('the directory offers the categories that it has, and lets go of one whose last bot has left', () => {
  const bot = (username: string, category: DirectoryBot['category']): DirectoryBot => ({
    username,
    name: username,
    description: null,
    ownerName: 'Ann',
    category,
  })
  // Tools comes before habits here, yet the categories are expected in the order of
  // BOT_CATEGORIES. The bot without a category adds none and shows only in the whole list.
  const all = [bot('a_bot', 'tools'), bot('b_bot', null), bot('c_bot', 'habits')]
  // 'money' is a real category that none of the three has, so choosing it falls back to all of
  // them.
  const names = (chosen: DirectoryBot['category']) => filtered(all, chosen).bots.map(({ username }) => username)
  expect(filtered(all, null).categories).toEqual(['habits', 'tools'])
  expect([names('tools'), names('money'), names(null)]).toEqual([
    ['a_bot'],
    ['a_bot', 'b_bot', 'c_bot'],
    ['a_bot', 'b_bot', 'c_bot'],
  ])
})

test('the reference begins with where a program calls', () => {
  expect(apiReference().split('\n')[0]).toBe('POST /functions/v1/bot-api/<method>')
  // Two slashes at the end, to show that all of them go before the path is added.
  expect(apiBase('https://api.example//')).toBe('https://api.example/functions/v1/bot-api')
})
