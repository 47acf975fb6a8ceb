import { StyleSheet, View } from 'react-native'
import { Card, QuietButton, Rule } from '@/ui/notebook-kit'
import { ErrorLine, Soft, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { BOT_REFUSALS } from '../refusals'
import { CardTitle } from './card-title'
import { LineText } from './line-text'
import { type Asking, ListingPart } from './listing-part'
import type { Bot } from './maker-records'
import { statusLine, webhookLine } from './maker-rules'
import { deleteBot, newToken, setBotStatus, type Token, type UntilShown } from './makers-store'

const CHANGE = { ...BOT_REFUSALS, otherwise: "Couldn't change that. Try again." }

type Props = {
  bot: Bot
  /** Undefined where the server has no directory. */
  asking?: Asking
  onToken: (token: Token) => void
  untilShown: UntilShown
}

/** One of the person's own bots, with all they can do to it. */
export function BotCard({ bot, asking, onToken, untilShown }: Props) {
  const { run, busy, error } = useAction({ form: `bot ${bot.id}` })
  const isStopped = bot.status === 'stopped'

  const makeToken = () =>
    void run(
      'token',
      async () => {
        const made = await newToken(bot.id)
        if (made.state === 'ready') onToken(made.value)
        return untilShown(Promise.resolve(made))
      },
      { failed: { ...BOT_REFUSALS, otherwise: "Couldn't make a new token. Try again." } },
    )
  const set = (status: 'active' | 'paused' | 'revoked') =>
    void run(status, () => untilShown(setBotStatus(bot.id, status)), { failed: CHANGE })
  const remove = () =>
    void run('delete', () => untilShown(deleteBot(bot.id)), {
      failed: { ...BOT_REFUSALS, otherwise: "Couldn't delete it. Try again." },
    })

  const askToken = () =>
    confirmAction(
      'Make a new token?',
      'The old token stops working at once. The new one is shown once.',
      'New token',
      makeToken,
      false,
    )
  const askRevoke = () =>
    confirmAction('Revoke the token?', 'The bot stops working until you make a new token.', 'Revoke', () =>
      set('revoked'),
    )
  const askDelete = () =>
    confirmAction(
      `Delete @${bot.username}?`,
      "The bot and every chat with it are deleted. This can't be undone.",
      'Delete',
      remove,
    )
  const button = (key: string) => ({ loading: busy === key, disabled: busy !== null })

  return (
    <Card style={styles.card}>
      <View>
        <CardTitle text={bot.name} />
        <Soft size={13} text={`@${bot.username} · token ${bot.tokenPrefix}…`} />
      </View>
      <View style={styles.lines}>
        <LineText line={statusLine(bot)} />
        <LineText line={webhookLine(bot)} />
      </View>
      {!isStopped && (
        <View style={styles.buttons}>
          <QuietButton label="New token" {...button('token')} onPress={askToken} />
          {bot.status === 'active' && <QuietButton label="Pause" {...button('paused')} onPress={() => set('paused')} />}
          {bot.status === 'paused' && (
            <QuietButton label="Resume" {...button('active')} onPress={() => set('active')} />
          )}
          {bot.status !== 'revoked' && <QuietButton label="Revoke token" {...button('revoked')} onPress={askRevoke} />}
          <QuietButton label="Delete" tone="danger" {...button('delete')} onPress={askDelete} />
        </View>
      )}
      <ErrorLine text={error} />
      {asking && !isStopped && (
        <>
          <Rule />
          <ListingPart bot={bot} untilShown={untilShown} {...asking} />
        </>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  lines: { gap: 2 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
})
