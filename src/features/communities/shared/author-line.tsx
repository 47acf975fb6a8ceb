import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Person } from '@/core/data/people'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Avatar } from '@/ui/avatar'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { MEMBER_NAME, MEMBER_NAME_MINE } from '../names'

type Written = { is_anonymous?: boolean; mine: boolean; author: Person | null }

/** Who shared something, as the reader may know them. */
export function writerOf({ is_anonymous, mine, author }: Written): string {
  if (is_anonymous) return mine ? MEMBER_NAME_MINE : MEMBER_NAME
  return author?.display_name || author?.username || 'Someone'
}

type Props = {
  item: Written
  /** When, and what else there is to say, after their handle. */
  facts: (string | false | null | undefined)[]
  /** Where it isn't who they are: "You". */
  name?: string
  size?: number
  /** Beside the name. */
  children?: ReactNode
  /** At the end of the line: a menu, a bin. */
  end?: ReactNode
}

/** Who wrote something that others read. It leads to them, where they gave their name. */
export function AuthorLine({ item, facts, name = writerOf(item), size = 44, children, end }: Props) {
  const look = useNotebook()
  const isNameless = !!item.is_anonymous
  const author = isNameless ? null : item.author
  const open = author?.username ? opening(`/u/${author.username}`) : undefined
  const isLarge = size >= 48
  return (
    <View style={styles.head}>
      <Avatar
        url={author?.avatar_url}
        mark={author?.avatar_mark}
        name={author ? writerOf(item) : name}
        anonymous={isNameless}
        size={size}
        onPress={open}
      />
      <Pressable role={open ? 'link' : undefined} disabled={!open} onPress={() => open?.()} style={styles.names}>
        <View style={styles.line}>
          <Text
            numberOfLines={1}
            style={
              isLarge
                ? face(look, 'bold', 17, { flexShrink: 1, lineHeight: 23 })
                : face(look, 'semibold', 15, { flexShrink: 1, lineHeight: 21 })
            }
          >
            {name}
          </Text>
          {children}
        </View>
        <Text numberOfLines={2} style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>
          {[author?.username && `@${author.username}`, ...facts].filter(Boolean).join(' · ')}
        </Text>
      </Pressable>
      {end}
    </View>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 10, marginBottom: 10 },
  names: { flex: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
})
