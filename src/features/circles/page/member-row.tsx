import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { Avatar } from '@/ui/avatar'
import { select, warn } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { go, Soft } from '@/ui/screen-kit'
import { MemberCards } from '../members/member-cards'
import type { CircleMember } from '../members/members-store'
import { RoleBadge } from '../members/role-badge'

type Props = {
  member: CircleMember
  circleId: string
  uid: string
  /** Ticked the circle's habit today. */
  done: boolean
  /** "Away until Friday: With my mother". */
  away: string | null
  first: boolean
  last: boolean
  /** For the circle's owner. */
  onRemove?: (member: CircleMember) => void
}

/** A member among the others: the rows lie on one sheet of paper. */
export function MemberRow({ member, circleId, uid, done, away, first, last, onRemove }: Props) {
  const look = useNotebook()
  const { id, displayName, username, avatarUrl, avatarMark, role } = member
  const isMe = id === uid
  const leads = !!username && hasPath('/u/x')
  return (
    <View
      style={[
        styles.sheet,
        { backgroundColor: look.sheet, borderColor: look.line },
        first && styles.first,
        last && styles.last,
      ]}
    >
      <View style={styles.row}>
        <Pressable
          role={leads ? 'link' : undefined}
          disabled={!leads}
          onPress={() => {
            select()
            go(`/u/${username}`)
          }}
          style={({ pressed }) => [styles.person, pressed && styles.pressed]}
        >
          <Avatar url={avatarUrl} mark={avatarMark} name={displayName} size={42} />
          <View style={styles.words}>
            <View style={styles.name}>
              <Text numberOfLines={1} style={face(look, 'semibold', 15, { flexShrink: 1, lineHeight: 21 })}>
                {displayName}
              </Text>
              <RoleBadge role={role} />
              {isMe && <Soft size={13} text="you" style={styles.whole} />}
              {done && <Icon name="checkmark-circle" size={16} color={look.green} />}
            </View>
            {(!!username || done) && (
              <Soft
                size={13}
                text={[username && `@${username}`, done && 'checked in today'].filter(Boolean).join(' · ')}
              />
            )}
            {away && (
              <Text
                numberOfLines={2}
                style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft, fontStyle: 'italic' })}
              >
                {away}
              </Text>
            )}
          </View>
        </Pressable>
        {onRemove && !isMe && role !== 'owner' ? (
          <Pressable
            role="button"
            aria-label={`Remove ${displayName}`}
            hitSlop={{ top: 12, bottom: 12, left: 12, right: 14 }}
            onPress={() => {
              warn()
              onRemove(member)
            }}
            style={({ pressed }) => pressed && styles.pressed}
          >
            <Icon name="person-remove-outline" size={18} color={look.inkSoft} />
          </Pressable>
        ) : (
          leads && <Icon name="chevron-forward" size={16} color={look.inkFaint} />
        )}
      </View>
      {/* Under the name, as beside it there is no room for both. */}
      {!isMe && (
        <View style={styles.more}>
          <MemberCards uid={uid} circleId={circleId} memberId={id} username={username} name={displayName} />
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  sheet: {
    minHeight: 66,
    justifyContent: 'center',
    paddingHorizontal: 14,
    paddingVertical: 11,
    borderWidth: 1,
    // The list lays a row a hair over the end of the one before it.
    borderBottomWidth: 0,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  more: { marginLeft: 54 },
  first: { borderTopLeftRadius: 18, borderTopRightRadius: 18 },
  last: { borderBottomWidth: 1, borderBottomLeftRadius: 18, borderBottomRightRadius: 18 },
  person: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12, borderRadius: 12 },
  pressed: { opacity: 0.6 },
  words: { flex: 1 },
  name: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  whole: { flexShrink: 0 },
})
