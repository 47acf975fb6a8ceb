import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'

/** Adds a channel to a circle, and answers its id. Sent again after a lost answer, it is the same one. */
export async function createChannel(circleId: string, name: string, topic: string | null): Promise<Answer<string>> {
  const made = await ask(
    backend.rpc('create_circle_channel', { _circle: circleId, _name: name, _topic: topic ?? undefined }),
  )
  if (made.state === 'ready') changed('circle_channels')
  return made
}
