import { tried } from '@/core/data/write-trials'
import { saveProfile } from './profile-store'

export default [
  tried('users.bio', {
    again: 'same',
    make: async ({ uid, words }) => (await saveProfile(uid, { bio: words })) === 'saved',
  }),
]
