import { StyleSheet, View } from 'react-native'
import { block, unblock } from '@/features/safety/blocks'
import { ReportButton } from '@/features/safety/report-button'
import { ErrorLine, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { MenuRow } from '@/ui/theme-kit'

type Props = {
  uid: string
  otherId: string
  name: string
  /** Null until it is known. */
  isBlocked: boolean | null
  onChanged: () => Promise<unknown>
}

/** Reports somebody, or keeps them away. They aren't told of either. */
export function ProfileSafety({ uid, otherId, name, isBlocked, onChanged }: Props) {
  const action = useAction()
  const change = (on: boolean) =>
    void action.run('block', () => (on ? block : unblock)(uid, otherId), {
      failed: on ? "Couldn't block. Try again." : "Couldn't unblock. Try again.",
      after: onChanged,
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
