import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { block, unblock } from '@/features/safety/blocks'
import { ReportButton } from '@/features/safety/report-button'
import { ErrorLine, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { MenuRow } from '@/ui/theme-kit'
import { loadIsBlocked } from './profile-store'

/** Reports somebody, or keeps them away. They aren't told of either. */
export function ProfileSafety({ uid, otherId, name }: { uid: string; otherId: string; name: string }) {
  const load = useLoad(`blocks:${uid}:${otherId}`, () => loadIsBlocked(uid, otherId), ['blocks'])
  const action = useAction()
  const isBlocked = load.data?.state === 'ready' ? load.data.value : null
  const change = (on: boolean) =>
    void action.run('block', () => (on ? block : unblock)(uid, otherId), {
      failed: on ? "Couldn't block. Try again." : "Couldn't unblock. Try again.",
      after: load.reload,
    })
  return (
    <View style={styles.whole}>
      <View style={styles.row}>
        <ReportButton targetType="user" targetId={otherId} />
        {isBlocked !== null && (
          <MenuRow
            danger
            busy={action.busy !== null}
            icon={isBlocked ? 'lock-open-outline' : 'ban-outline'}
            label={isBlocked ? 'Unblock' : 'Block'}
            onPress={() =>
              isBlocked
                ? change(false)
                : confirmAction(
                    `Block ${name}?`,
                    "They can't message you, and you won't see each other's posts and replies. They aren't told.",
                    'Block',
                    () => change(true),
                  )
            }
          />
        )}
      </View>
      <ErrorLine text={action.error} />
    </View>
  )
}

const styles = StyleSheet.create({
  whole: { alignItems: 'center', marginBottom: 14 },
  row: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', columnGap: 24 },
})
