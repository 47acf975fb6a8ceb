import { tried } from '@/core/data/write-trials'
import { EMPTY_INPUT } from './friend-rules'
import { addFriend, addNote, changeFriend } from './friends-store'

export default [
  tried('friend_pages.name', {
    again: 'same',
    make: ({ uid, id, words }) => addFriend(uid, { ...EMPTY_INPUT, name: words }, id),
    change: ({ row, words, seen }) => changeFriend(row.id, { name: words }, seen as { name: string }[]),
    beside: { nickname: 'Pip' },
  }),
  tried('friend_notes.body', {
    before: async ({ me }) =>
      (await me.client.from('friend_pages').insert({ name: 'Ada' }).select('id').single()).data?.id,
    again: 'same',
    make: ({ at, uid, id, words }) => addNote(uid, at, 'note', words, id),
  }),
]
