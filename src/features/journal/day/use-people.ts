import { useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import type { FriendPage } from '@/features/friends/friend-rules'
import { addMention, listFriends, listMentions, removeMention } from '@/features/friends/friends-store'
import { tap, warn } from '@/ui/haptics'

type People = { friends: FriendPage[]; mentioned: string[] }

async function loadPeople(uid: string, date: string): Promise<People> {
  const [friends, mentions] = await Promise.all([listFriends(uid), listMentions(uid, date)])
  if (friends.state !== 'ready' || mentions.state !== 'ready') throw new Error('The Friends book was not read')
  return { friends: friends.value.filter((friend) => !friend.put_away_at), mentioned: mentions.value }
}

/** Who of the Friends book was part of a day. Adding shows at once, removing once it is done. */
export function usePeople(uid: string, date: string, source: 'day' | 'diary') {
  const { data, loading, reload, change } = useLoad(uid ? `people:${uid}:${date}` : null, () => loadPeople(uid, date), [
    'friend_pages',
    'friend_mentions',
  ])
  const [failed, setFailed] = useState(false)
  const { friends, mentioned }: People = data ?? { friends: [], mentioned: [] }

  const without = (id: string) =>
    change((now) => ({ ...now, mentioned: now.mentioned.filter((other) => other !== id) }))
  const refuse = () => {
    setFailed(true)
    warn()
  }
  return {
    loading,
    reload,
    hasFriends: friends.length > 0,
    people: mentioned.flatMap((id) => friends.find((friend) => friend.id === id) ?? []),
    others: friends.filter(({ id }) => !mentioned.includes(id)),
    failed,
    /** Answers whether it was saved. */
    add: async (id: string): Promise<boolean> => {
      tap()
      setFailed(false)
      change((now) => ({ ...now, mentioned: [...now.mentioned, id] }))
      const saved = (await addMention(uid, id, date, source)).state === 'ready'
      if (!saved) {
        without(id)
        refuse()
      }
      return saved
    },
    remove: async (id: string) => {
      tap()
      setFailed(false)
      if ((await removeMention(uid, id, date)).state === 'ready') without(id)
      else refuse()
    },
  }
}
