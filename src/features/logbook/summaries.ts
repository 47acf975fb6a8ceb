import { within } from '@/core/cut-text'
import { isoDay, monthDays, monthOf, shiftDay } from '@/core/days'
import { formatMoney, maskedMoney } from '@/features/money/amounts'
import { CATEGORIES, categoryFor } from '@/features/money/categories'
import { loadEntries } from '@/features/money/entries-store'
import { byCategory, mainCurrency, totalsLine } from '@/features/money/totals'
import { checkinsBetween } from '@/features/moods/checkin-store'
import { moneySetup } from './money-setup'

/** While amounts are hidden, so are those that were asked for. */
const writer = (setup: Awaited<ReturnType<typeof moneySetup>>) =>
  setup.state === 'ready' && setup.hideAmounts
    ? (_minor: number, currency: string) => maskedMoney(currency)
    : formatMoney

/** The last seven days in a few lines; null when they can't be read. */
export async function weekLines(uid: string, now = new Date()): Promise<string[] | null> {
  const today = isoDay(now)
  const from = shiftDay(today, -6)
  const [money, checkins, setup] = await Promise.all([
    loadEntries(uid, from, today),
    checkinsBetween(uid, from, today),
    moneySetup(uid),
  ])
  if (money.state === 'failed' || checkins.error || setup.state === 'failed') return null
  const lines = [
    money.state === 'ready' && `Money: ${totalsLine(money.value, writer(setup)) ?? 'nothing logged'}`,
    checkins.available && `Check ins: ${checkins.rows.length || 'none'}`,
  ].filter((line) => line !== false)
  return ['The last 7 days:', ...(lines.length > 0 ? lines : ['Nothing to show yet.'])]
}

/** This month's spending in a few lines; null when it can't be read. */
export async function monthLines(uid: string, now = new Date()): Promise<string[] | null> {
  const today = isoDay(now)
  const [money, setup] = await Promise.all([loadEntries(uid, monthDays(monthOf(today)).from, today), moneySetup(uid)])
  if (money.state === 'missing') return ["Money isn't on yet."]
  if (money.state === 'failed' || setup.state === 'failed') return null
  const write = writer(setup)
  const isReady = setup.state === 'ready'
  const currency = mainCurrency(money.value, isReady ? setup.currency : 'PKR')
  const categories = byCategory(money.value, currency).slice(0, 3)
  return [
    `This month: ${totalsLine(money.value, write) ?? 'nothing logged yet'}`,
    ...categories.map(({ category, minor }) => {
      const { emoji, label } = categoryFor(category, isReady ? setup.categories : CATEGORIES)
      return `${emoji} ${within(label)}: ${write(minor, currency)}`
    }),
  ]
}
