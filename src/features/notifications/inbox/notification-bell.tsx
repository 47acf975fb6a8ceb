import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { font, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { go } from '@/ui/screen/navigation'
import { countUnread } from './inbox-store'

/** Opens the notices, and tells how many are new. */
export function NotificationBell({ uid }: { uid: string }) {
  const look = useNotebook()
  const count = useLoad(uid ? `unread-notices:${uid}` : null, () => countUnread(uid), ['notifications']).data ?? 0
  const many = count > 9
  const badge = look.isNight
    ? { backgroundColor: look.page, borderColor: look.amber }
    : { backgroundColor: look.amber, borderColor: look.page }
  return (
    <PressableScale
      scaleTo={0.9}
      hitSlop={10}
      aria-label={count > 0 ? `Notifications, ${many ? 'more than 9' : count} new` : 'Notifications'}
      onPress={() => {
        tap()
        go('/notifications')
      }}
      style={[styles.bell, { backgroundColor: look.sheet, borderColor: look.lineStrong }]}
    >
      <Icon name="notifications-outline" size={19} color={look.ink} />
      {count > 0 && (
        <View style={[styles.badge, badge]}>
          {/* The number belongs to its badge, which doesn't grow with the system's text. */}
          <Text allowFontScaling={false} style={[styles.number, { color: look.isNight ? look.amber : look.amberInk }]}>
            {many ? '9+' : count}
          </Text>
        </View>
      )}
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  bell: { width: 38, height: 38, borderWidth: 1, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  badge: {
    position: 'absolute',
    top: -6,
    right: -6,
    minWidth: 20,
    height: 20,
    paddingHorizontal: 4,
    borderWidth: 1.5,
    borderRadius: 10,
    alignItems: 'center',
    justifyContent: 'center',
  },
  number: { fontFamily: font.bold, fontSize: 11, lineHeight: 14 },
})
