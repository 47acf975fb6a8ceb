import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'

/** Adds a channel to a circle, and answers its id. Sent again after a lost answer, it is the same one. */
export async function createChannel(circleId: string, name: string, topic: string | null): Promise<Answer<string>> {
  const channel = { _circle: circleId, _name: name, _topic: topic ?? undefined }
  const made = await surely(`channels ${circleId}`, () => ask(backend.rpc('create_circle_channel', channel)))
  // Also when the answer got lost: it may be there all the same.
  changed('circle_channels')
  return made
}
