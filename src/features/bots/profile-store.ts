import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import type { BotCommand, BotProfile } from './records'

/** What anybody can see of a bot; null where there is none by that name. */
export async function loadBotProfile(username: string): Promise<Answer<BotProfile | null>> {
  const answer = await ask(backend.rpc('bot_profile', { _username: username }))
  return mapAnswer(answer, ([row]) =>
    row
      ? {
          botId: row.bot_id,
          username: row.username,
          name: row.name,
          description: row.description,
          ownerId: row.owner_id,
          ownerName: row.owner_name,
          commands: Array.isArray(row.commands) ? (row.commands as BotCommand[]) : [],
        }
      : null,
  )
}
