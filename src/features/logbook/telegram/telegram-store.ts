import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { settings } from '@/core/settings'

/** The bot's name, without an "@"; null in a build that names none. */
export function telegramBotName(): string | null {
  const name = settings.messengerBot.trim().replace(/^@/, '')
  return /^[a-z]\w{3,31}$/i.test(name) ? name : null
}

/** Whether a chat logs for this person. */
export const loadTelegramLink = async (): Promise<Answer<boolean>> =>
  mapAnswer(
    await ask(backend.rpc('my_telegram_link')),
    (link) => (link as { linked?: unknown } | null)?.linked === true,
  )

/** A code to send to the bot. */
export async function getTelegramCode(): Promise<Answer<string>> {
  const code = await ask(backend.rpc('telegram_link_code', { _consent: true }))
  if (code.state !== 'ready') return code
  return /^[A-Z2-9]{8}$/.test(code.value ?? '') ? code : failed('refused')
}

export const unlinkTelegram = (): Promise<Answer<unknown>> =>
  surely('telegram link', () => ask(backend.rpc('telegram_unlink')))
