import { tried } from '@/core/data/write-trials'
import { saveProfile, saveTexts } from './profile-store'

export default [
  // The table behind "users", through which nobody but its owner writes.
  tried('accounts.bio', {
    again: 'same',
    make: async ({ uid, words }) => (await saveProfile(uid, { bio: words })) === 'saved',
    change: ({ row, words, seen }) => saveTexts(String(row.id), { bio: words }, seen as { bio: string }[]),
  }),
]
