/*
 * Renders one member as a pressable row that leads to their page under `/admin/`. Everything comes
 * from the `member` handed in, so the row loads nothing and keeps no state. The name falls back to
 * the username when the display name is null or empty, for the avatar as well as the text.
 */
import { StyleSheet, View } from 'react-native'
import { dateWords } from '@/core/date-words'
import { createdDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Avatar } from '@/ui/avatar'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { go } from '@/ui/screen-kit'
import { Tag } from '@/ui/theme-kit'
import type { Member } from './console-store'

/**
 * Adds a plain "s" unless the count is exactly 1: `many(1, 'page')` gives "1 page" and `many(0,
 * 'page')` gives "0 pages". It suits only words with that plural.
 */
const many = (count: number, one: string) => `${count} ${one}${count === 1 ? '' : 's'}`

export function MemberRow({ member }: { member: Member }) {
  const look = useNotebook()
  // Without a status there is no tag. "restricted" gets the danger tone, and any other value is
  // labelled "Appealed", so a further status would need a case of its own in both conditionals
  // below.
  const { counts, status } = member
  // With no reports the last item is `false`, which `filter(Boolean)` drops before the join. Zero
  // pages or thoughts still show, because "0 pages" is a non-empty string.
  const facts = [
    many(counts.entries, 'page'),
    many(counts.thoughts, 'thought'),
    counts.reports > 0 && many(counts.reports, 'report'),
  ]
  const faint = face(look, 'regular', 12.5, { lineHeight: 17, color: look.inkSoft })
  return (
    <Pressable
      role="link"
      onPress={() => go(`/admin/${member.id}`)}
      style={({ pressed }) => [styles.row, { borderBottomColor: look.line }, pressed && { opacity: 0.7 }]}
    >
      <Avatar
        url={member.avatar_url}
        mark={member.avatar_mark}
        name={member.display_name || member.username}
        size={40}
      />
      <View style={styles.words}>
        <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 21 })}>
          {member.display_name || member.username}
        </Text>
        <Text numberOfLines={1} style={faint}>{`@${member.username}`}</Text>
        <Text numberOfLines={1} style={faint}>
          {[...facts.filter(Boolean), dateWords(createdDay(member.created_at), 'dateAndYear')].join(' · ')}
        </Text>
      </View>
      {status && (
        <Tag
          tone={status === 'restricted' ? 'danger' : 'plain'}
          label={status === 'restricted' ? 'Restricted' : 'Appealed'}
        />
      )}
      <Icon name="chevron-forward" size={16} color={look.inkSoft} />
    </Pressable>
  )
}

/**
 * A minimum height instead of a fixed one lets the row grow with larger text.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 68,
    paddingVertical: 8,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  words: { flex: 1 },
})
