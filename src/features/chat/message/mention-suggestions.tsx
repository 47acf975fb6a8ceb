/*
 * Lists the members that fit a mention being typed, in the order given, and hands the one that is
 * pressed back to the caller. It holds no state: finding the members, and closing the strip by
 * passing an empty list, are up to the caller.
 */
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { CircleMember } from '@/features/circles/members/members-store'
import { Avatar } from '@/ui/avatar'
import { select } from '@/ui/haptics'
import { Pressable } from '@/ui/pressable'

type Props = {
  /** Those who may be meant, best first. */
  members: readonly CircleMember[]
  /**
   * Gets the whole member; putting the name into the text is left to the caller.
   */
  onPick: (member: CircleMember) => void
}

/** The members that a mention may mean, above the field in which it is typed. */
export function MentionSuggestions({ members, onPick }: Props) {
  const look = useNotebook()
  // Without members not even the strip's border is drawn. The hook stays above this return, since
  // hooks must run on every render.
  if (members.length === 0) return null
  return (
    <View style={[styles.strip, { borderColor: look.line, backgroundColor: look.sheet }]}>
      {members.map((member) => (
        <Pressable
          key={member.id}
          role="button"
          aria-label={`Mention ${member.displayName}, @${member.username}`}
          onPress={() => {
            select()
            onPick(member)
          }}
          style={({ pressed }) => [styles.row, pressed && { backgroundColor: look.raised }]}
        >
          <Avatar url={member.avatarUrl} mark={member.avatarMark} name={member.displayName} size={30} />
          <Text numberOfLines={1} style={face(look, 'semibold', 14.5, styles.name)}>
            {member.displayName}
          </Text>
          <Text numberOfLines={1} style={face(look, 'regular', 13, { ...styles.username, color: look.inkSoft })}>
            @{member.username}
          </Text>
        </Pressable>
      ))}
    </View>
  )
}

/**
 * Both names give way in a narrow row, the username with twice the weight: at equal widths and 30
 * points too many, it loses 20 and the display name 10.
 */
const styles = StyleSheet.create({
  strip: { borderTopWidth: 1, paddingVertical: 4 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44, paddingHorizontal: 18 },
  name: { flexShrink: 1, lineHeight: 20 },
  username: { flexShrink: 2, lineHeight: 18 },
})
