/*
 * Joins the Friends book with one day's mentions and sorts the friends into those in the day and
 * those who could be added. Stored ids come from useLoad, and presses that useLastPress holds lie
 * over them, so isThere is the one place that decides which list a friend is in.
 */
import { useLoad } from '@/core/data/use-load'
import type { FriendPage } from '@/features/friends/friend-rules'
import { addMention, listFriends, listMentions, removeMention } from '@/features/friends/friends-store'
import { tap } from '@/ui/haptics'
import { useLastPress } from '@/ui/screen-kit'

type People = { friends: FriendPage[]; mentioned: string[] }

async function loadPeople(uid: string, date: string): Promise<People> {
  const [friends, mentions] = await Promise.all([listFriends(uid), listMentions(uid, date)])
  // Half an answer is no use: a mention is a bare id, and needs the friends to become a page.
  if (friends.state !== 'ready' || mentions.state !== 'ready') throw new Error('The Friends book was not read')
  return { friends: friends.value.filter((friend) => !friend.put_away_at), mentioned: mentions.value }
}

const NOT_SAVED = "The people in your day weren't saved. Try again."

/** Who of the Friends book was part of a day. Each press shows at once. */
export function usePeople(uid: string, date: string, source: 'day' | 'diary') {
  const { data, loading, reload, change } = useLoad(uid ? `people:${uid}:${date}` : null, () => loadPeople(uid, date), [
    'friend_pages',
    'friend_mentions',
  ])
  const { friends, mentioned: stored }: People = data ?? { friends: [], mentioned: [] }
  const presses = useLastPress<boolean>(`people of ${date}`, {
    failed: NOT_SAVED,
    stored: (id, isThere) =>
      change((now) => {
        if (now.mentioned.includes(id) === isThere) return now
        // Taking the id out first keeps it in the list once, and puts it last when it is added.
        const others = now.mentioned.filter((other) => other !== id)
        return { ...now, mentioned: isThere ? [...others, id] : others }
      }),
  })
  const isThere = (id: string) => presses.shown(id, stored.includes(id))
  // Stored ids keep their order and the other friends follow: stored b with friends a, b, c gives
  // b, a, c. An id whose friend was put away finds no page below and drops out.
  const ids = [...stored, ...friends.map(({ id }) => id).filter((id) => !stored.includes(id))]
  const failed = friends.filter(({ id }) => presses.errorOf(id) !== null)

  const put = (id: string, to: boolean) => {
    tap()
    // A new press takes back the earlier failures, so the message goes as soon as somebody tries
    // again.
    for (const other of failed) presses.say(other.id, null)
    void presses.press(id, isThere(id), to, async (there) =>
      there ? addMention(uid, id, date, source) : removeMention(uid, id, date),
    )
  }
  return {
    date,
    loading,
    reload,
    hasFriends: friends.length > 0,
    people: ids.filter(isThere).flatMap((id) => friends.find((friend) => friend.id === id) ?? []),
    others: friends.filter(({ id }) => !isThere(id)),
    failed: failed.length > 0,
    add: (id: string) => put(id, true),
    remove: (id: string) => put(id, false),
  }
}
