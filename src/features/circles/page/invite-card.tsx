import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { AsWritten } from '@/platform/shared-page'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { Soft, useAction } from '@/ui/screen-kit'
import { CodeTools } from '../joining/code-tools'
import { shareInvite } from '../joining/invites'
import { canModerate } from '../members/members-store'
import { useCircle } from './use-circle'

/** The circle's code, which lets others in. */
export function InviteCard({ circleId }: { circleId: string }) {
  const look = useNotebook()
  const uid = useUserId()
  const { data, show } = useCircle(circleId)
  const renewal = useAction({ form: `new circle code ${circleId}` })
  const circle = data?.circle
  if (!circle) return null
  const { joinCode } = circle
  return (
    <Card style={styles.card}>
      <View style={styles.row}>
        <View style={styles.words}>
          <Text role="heading" aria-level={2} style={kicker(look)}>
            Invite code
          </Text>
          <Text
            selectable
            aria-label={`Invite code ${joinCode.split('').join(' ')}`}
            style={face(look, 'bold', 22, { lineHeight: 30, letterSpacing: 3, fontVariant: ['tabular-nums'] })}
          >
            <AsWritten>{joinCode}</AsWritten>
          </Text>
        </View>
        <QuietButton
          label="Share"
          icon="share-outline"
          disabled={renewal.busy !== null}
          onPress={() => void shareInvite(uid, circle)}
        />
      </View>
      <Soft size={13.5} text="Share sends a link. Anyone with it or this code can join." />
      {canModerate(circle.myRole) && (
        <CodeTools circleId={circleId} action={renewal} onNewCode={(code) => show({ joinCode: code })} />
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
  // The code stays in one piece: with large text the button goes below it.
  words: { flexGrow: 1, flexShrink: 1 },
})
