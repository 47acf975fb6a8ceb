import { tried } from '@/core/data/write-trials'
import { uuidv4 } from '@/core/ids'
import type { Person } from '../../../../backend/testing'
import { createBot, requestListing } from './makers-store'

const nameOf = (id: string) => `t${id.slice(0, 8)}_bot`

export default [
  tried('bots.name', {
    again: 'same',
    make: ({ id, words }) => createBot(id, { username: nameOf(id), name: words, description: '' }),
  }),
  tried('bots.description', {
    before: async ({ me }: { me: Person }) => {
      const id = uuidv4()
      await me.client.rpc('create_bot', { _id: id, _username: nameOf(id), _name: 'Helper' })
      return id
    },
    again: 'same',
    make: ({ at, words }) => requestListing(at, 'tools', words),
  }),
]
