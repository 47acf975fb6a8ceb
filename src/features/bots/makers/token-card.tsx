import { StyleSheet } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { shareText } from '@/platform/share'
import { AsWritten } from '@/platform/shared-page'
import { ButtonRow } from '@/ui/foot'
import { Card, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Landing } from '@/ui/screen/landing'
import { Soft } from '@/ui/screen-kit'
import { CardTitle } from './card-title'

type Props = {
  token: string
  /** Whose it is, where there are several. */
  username?: string
  onSaved: () => void
  /** Told once where on the page it stands. */
  onPlace: (y: number) => void
}

/** A bot's new token, which nobody can be shown again. It stands above the button that made it: one is taken there. */
export function TokenCard({ token, username, onSaved, onPlace }: Props) {
  const look = useNotebook()
  return (
    <Landing onPlace={onPlace}>
      <Card style={styles.card}>
        <CardTitle text="Your token, shown once" />
        {username && <Soft size={13} text={`For @${username}.`} />}
        <Soft text="Keep it secret: anyone with it controls the bot. Wendlow keeps only a scrambled copy, so it can't be shown again. Lost it? Make a new one." />
        <Text
          selectable
          style={[styles.token, { backgroundColor: look.raised, borderColor: look.lineStrong, color: look.ink }]}
        >
          <AsWritten>{token}</AsWritten>
        </Text>
        <ButtonRow>
          <QuietButton label="Share" icon="share-outline" onPress={() => void shareText(token).catch(() => {})} />
          <PrintedButton small label="I've saved it" onPress={onSaved} />
        </ButtonRow>
      </Card>
    </Landing>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  token: {
    fontFamily: 'monospace',
    fontSize: 14,
    lineHeight: 21,
    borderWidth: 1,
    borderRadius: 12,
    paddingHorizontal: 12,
    paddingVertical: 10,
  },
})
