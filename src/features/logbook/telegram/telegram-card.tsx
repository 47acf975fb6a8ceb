import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { onAppState } from '@/platform/app-state'
import { shareText } from '@/platform/share'
import { AsWritten } from '@/platform/shared-page'
import { Icon } from '@/ui/icon'
import { Card, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, Soft, useAction } from '@/ui/screen-kit'
import { confirmAction, LoadError } from '@/ui/states'
import { getTelegramCode, loadTelegramLink, telegramBotName, unlinkTelegram } from './telegram-store'

const NO_CODE = {
  'telegram:slow_down': "That's a lot of codes in an hour. Wait a little, then try again.",
  'telegram:consent': 'Tap “I understand, link Telegram” first.',
  otherwise: "Couldn't make a code. Try again.",
}

/** Links a chat with the messenger's bot, which then logs for its person. It stands only in builds that name the bot. */
export function TelegramCard({ uid }: { uid: string }) {
  const bot = telegramBotName()
  return bot ? <LinkCard uid={uid} bot={bot} /> : null
}

function LinkCard({ uid, bot }: { uid: string; bot: string }) {
  const look = useNotebook()
  const { data, failed, change, reload } = useLoad(`telegram:${uid}`, loadTelegramLink)
  const [code, setCode] = useState<string | null>(null)
  const [notYet, setNotYet] = useState(false)
  const action = useAction()
  const isBusy = action.busy !== null
  const isLinked = data?.state === 'ready' && data.value

  const see = (linked: boolean) => {
    change(() => ({ state: 'ready', value: linked }))
    if (!linked) return
    setCode(null)
    setNotYet(false)
  }
  // The code is sent in another app: coming back from there, it may be done.
  const lookAgain = useEffectEvent(async () => {
    const link = await loadTelegramLink()
    if (link.state === 'ready' && link.value) see(true)
  })
  useEffect(() => {
    if (code !== null) return onAppState((state) => state === 'active' && void lookAgain())
  }, [code])

  const link = () => {
    setNotYet(false)
    action.run(
      'link',
      async () => {
        const made = await getTelegramCode()
        if (made.state === 'ready') setCode(made.value)
        return made
      },
      { failed: NO_CODE },
    )
  }
  const check = () => {
    setNotYet(false)
    action.run(
      'check',
      async () => {
        const now = await loadTelegramLink()
        if (now.state === 'ready') {
          see(now.value)
          setNotYet(!now.value)
        }
        return now
      },
      { failed: "Couldn't check. Try again.", feel: 'none' },
    )
  }
  const askUnlink = () =>
    confirmAction(
      'Unlink Telegram?',
      'The Wendlow bot stops reading that chat. What you already saved stays in Wendlow.',
      'Unlink',
      () =>
        action.run('unlink', unlinkTelegram, {
          failed: "Couldn't unlink. Try again.",
          feel: 'tap',
          after: () => see(false),
        }),
    )

  if (failed && !data) return <LoadError compact title="Couldn't load your Telegram link" onRetry={reload} />
  if (data?.state !== 'ready') return null
  const words = [face(look, 'medium', 15.5), { color: look.ink }]
  return (
    <Card style={styles.card}>
      <Text role="heading" aria-level={2} style={kicker(look)}>
        Telegram
      </Text>
      {isLinked ? (
        <>
          <View style={styles.row}>
            <Icon name="checkmark-circle" size={18} color={look.green} />
            <Text style={words}>Linked</Text>
          </View>
          <Soft text={`Write to @${bot} in Telegram. Nothing is saved until you tap Save there.`} />
          <QuietButton label="Unlink" tone="danger" disabled={isBusy} onPress={askUnlink} />
        </>
      ) : code ? (
        <>
          <Text style={words}>Link Telegram</Text>
          <Soft text={`1. Open @${bot} in Telegram.`} />
          <Soft text="2. Send it this:" />
          <Text
            selectable
            aria-label={`Send start, then the code ${[...code].join(' ')}`}
            style={[styles.code, { color: look.ink }]}
          >
            <AsWritten>{`/start ${code}`}</AsWritten>
          </Text>
          <Soft text="3. Come back here. It says Linked once the bot has your code." />
          <Soft text="The code works once, for 10 minutes." />
          <View style={styles.row}>
            <QuietButton
              label="Share"
              icon="share-outline"
              disabled={isBusy}
              onPress={() => void shareText(`/start ${code}`).catch(() => {})}
            />
            <QuietButton label="Check again" disabled={isBusy} onPress={check} />
            <QuietButton label="New code" disabled={isBusy} onPress={link} />
          </View>
        </>
      ) : (
        <>
          <Text style={words}>Log from Telegram too</Text>
          <Soft text="Telegram chats are not end-to-end encrypted. The money, mood and workout lines you type there pass through Telegram's servers. Only what you send to the Wendlow bot is read, and it files into your own day after you tap Save." />
          <PrintedButton small label="I understand, link Telegram" loading={action.busy === 'link'} onPress={link} />
        </>
      )}
      {notYet && <Soft text="Not linked yet. Send the code to the bot, then check again." />}
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  code: { fontFamily: 'monospace', fontSize: 22, letterSpacing: 1 },
})
