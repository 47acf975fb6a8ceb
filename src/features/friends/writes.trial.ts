import { tried } from '@/core/data/write-trials'
import { EMPTY_INPUT, type FriendPage, toInput } from './friend-rules'
import { addNote, saveFriend } from './friends-store'

export default [
  tried('friend_pages.name', {
    again: 'same',
    make: ({ uid, id, words }) => saveFriend(uid, { ...EMPTY_INPUT, name: words }, { clientId: id }),
    change: ({ uid, id, row, words }) =>
      saveFriend(uid, { ...toInput(row as FriendPage), name: words }, { page: row as FriendPage, clientId: id }),
    beside: { nickname: 'Pip' },
  }),
  tried('friend_notes.body', {
    before: async ({ me }) =>
      (await me.client.from('friend_pages').insert({ name: 'Ada' }).select('id').single()).data?.id,
    again: 'another',
    make: ({ at, uid, id, words }) => addNote(uid, at, 'note', words, id),
  }),
]
