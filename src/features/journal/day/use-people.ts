import { useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import type { FriendPage } from '@/features/friends/friend-rules'
import { addMention, listFriends, listMentions, removeMention } from '@/features/friends/friends-store'
import { tap, warn } from '@/ui/haptics'
import { useLeftNote } from '@/ui/screen-kit'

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
  const noteIfLeft = useLeftNote()
  /** A list that is read for one of them doesn't know the next one yet. */
  const [adding, setAdding] = useState<readonly string[]>([])
  const { friends, mentioned: stored }: People = data ?? { friends: [], mentioned: [] }
  const mentioned = [...new Set([...stored, ...adding])]

  const put = (id: string, isThere: boolean) =>
    change((now) => {
      const others = now.mentioned.filter((other) => other !== id)
      return { ...now, mentioned: isThere ? [...others, id] : others }
    })
  const refuse = () => {
    setFailed(true)
    noteIfLeft("The people in your day weren't saved. Try again.")
    warn()
  }
  return {
    loading,
    reload,
    hasFriends: friends.length > 0,
    people: mentioned.flatMap((id) => friends.find((friend) => friend.id === id) ?? []),
    others: friends.filter(({ id }) => !mentioned.includes(id)),
    failed,
    add: async (id: string) => {
      tap()
      setFailed(false)
      setAdding((now) => [...now, id])
      if ((await addMention(uid, id, date, source)).state === 'ready') put(id, true)
      else refuse()
      setAdding((now) => now.filter((other) => other !== id))
    },
    remove: async (id: string) => {
      tap()
      setFailed(false)
      if ((await removeMention(uid, id, date)).state === 'ready') put(id, false)
      else refuse()
    },
  }
}
