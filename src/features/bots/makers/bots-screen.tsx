import { type ComponentRef, useEffectEvent, useInsertionEffect, useRef, useState } from 'react'
import { type ScrollView, StyleSheet, View } from 'react-native'
import { useFirstWait } from '@/core/data/use-first-wait'
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { useTermsGate } from '@/features/safety/terms-gate'
import { Gliding, toast } from '@/ui/motion-kit'
import { PageHeader, QuietButton, SkeletonCard } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { SectionLabel, Soft } from '@/ui/screen-kit'
import { LoadError, useRetry } from '@/ui/states'
import { BotCard } from './bot-card'
import { CodeCard } from './code-card'
import { DirectoryCard } from './directory-card'
import { MakeBot } from './make-bot'
import { opensWith } from './maker-rules'
import { loadDirectory, loadMyBots, type Token, type UntilShown } from './makers-store'
import { OpenByName } from './open-by-name'
import { TokenCard } from './token-card'

/** What stays in view above a card that is brought there. */
const ABOVE = 12

/** Long enough to read that the bot has stopped. */
const TOLD_MS = 7000

/** By person, what shows a new token on the page that is open by then: whoever left while it was made may be back. */
const pages = new Map<string, (token: Token) => void>()

/** Where one finds bots to chat with, and makes one's own. */
export default function BotsScreen() {
  const uid = useUserId()
  const mine = useLoad(uid && `my-bots:${uid}`, () => loadMyBots(uid), ['bots'])
  const directory = useLoad(uid && `bot-directory:${uid}`, loadDirectory, ['bots'])
  const waits = useFirstWait(mine.loading || directory.loading)
  const gate = useTermsGate(uid)
  const page = useRef<ComponentRef<typeof ScrollView>>(null)
  /** Of each bot the last one, until it is saved. */
  const [made, setMade] = useState<readonly (Token & { before: unknown })[]>([])
  const [askingFor, askFor] = useState<string | null>(null)
  const showToken = useEffectEvent((token: Token) =>
    setMade((now) => [...now.filter(({ botId }) => botId !== token.botId), { ...token, before: mine.data }]),
  )
  // Also while another page lies over this one.
  useInsertionEffect(() => {
    const show = (token: Token) => showToken(token)
    pages.set(uid, show)
    return () => {
      if (pages.get(uid) === show) pages.delete(uid)
    }
  }, [uid])

  const tops = useRef(new Map<string, number>())
  const show = (y: number) => page.current?.scrollTo({ y: y - ABOVE, animated: true })

  const header = <PageHeader eyebrow="Helpers you chat with" title="Bots" />
  const reload = () => Promise.all([mine.reload(), directory.reload()])
  if (mine.data?.state === 'missing')
    return (
      <Page header={header}>
        <NotOn onRetry={reload} />
      </Page>
    )

  const isKnown = !waits && (mine.data !== null || directory.data !== null)
  const load = {
    data: isKnown || null,
    // What is on the page already says by itself where it couldn't be loaded anew.
    failed: !isKnown && mine.failed && directory.failed,
    refreshing: mine.refreshing || directory.refreshing,
    reload,
    refresh: () => Promise.all([mine.refresh(), directory.refresh()]),
    savedAt: mine.savedAt ?? directory.savedAt,
  }
  const bots = mine.data?.value
  const hasDirectory = directory.data?.state !== 'missing'
  // The bot may have gone meanwhile, and with it the form.
  const openForm = bots?.find((bot) => bot.id === askingFor && bot.status !== 'stopped')?.id ?? null
  const hold = (token: Token) => {
    const showThere = pages.get(uid)
    if (showThere) showThere(token)
    else toast.show({ text: 'Your bot has a new token that was never shown. Make another one.', ms: TOLD_MS })
  }
  // It may have ended since: by a newer one whose answer got lost, or on another phone.
  const tokens = made.filter((one) => one.before === mine.data || bots?.some((bot) => opensWith(bot, one)))
  /** A card stays busy until it shows what was changed. */
  const untilShown: UntilShown = async (write) => {
    const answer = await write
    if (answer.state === 'ready') await mine.reload()
    return answer
  }

  return (
    <Page ref={page} header={header} load={load} failed="Couldn't load bots">
      <OpenByName />
      <DirectoryCard load={directory} />
      {tokens.map(({ botId, token }) => (
        <TokenCard
          key={token}
          token={token}
          username={tokens.length > 1 ? bots?.find(({ id }) => id === botId)?.username : undefined}
          onSaved={() => setMade((now) => now.filter((one) => one.token !== token))}
          onPlace={show}
        />
      ))}
      <SectionLabel text="Bot Maker" />
      {mine.failed && !mine.savedAt && (
        <View style={styles.failed}>
          <LoadError compact title="Couldn't load your bots" onRetry={mine.reload} />
        </View>
      )}
      {!bots && !mine.failed && <SkeletonCard height={170} />}
      {bots?.map((bot) => (
        <Gliding key={bot.id} onLayout={({ nativeEvent }) => tops.current.set(bot.id, nativeEvent.layout.y)}>
          <BotCard
            bot={bot}
            asking={
              hasDirectory
                ? { botId: openForm, ask: askFor, send: gate.send, onSent: () => show(tops.current.get(bot.id) ?? 0) }
                : undefined
            }
            onToken={hold}
            untilShown={untilShown}
          />
        </Gliding>
      ))}
      {bots && <MakeBot bots={bots} send={gate.send} onToken={hold} />}
      {bots && <CodeCard />}
      {gate.termsSheet}
    </Page>
  )
}

/** The backend may be older than the app. */
function NotOn({ onRetry }: { onRetry: () => Promise<unknown> }) {
  const { busy, retry } = useRetry(onRetry)
  return (
    <View style={styles.notOn}>
      <Soft text="Bots aren't on yet." />
      <QuietButton label="Try again" icon="refresh" loading={busy} onPress={retry} />
    </View>
  )
}

const styles = StyleSheet.create({
  failed: { marginBottom: 14 },
  notOn: { alignItems: 'flex-start', gap: 12 },
})
