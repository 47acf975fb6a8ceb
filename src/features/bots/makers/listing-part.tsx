import { StyleSheet, View } from 'react-native'
import { QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { LineText } from './line-text'
import { ListingForm } from './listing-form'
import { LISTING_REFUSALS } from './listing-refusals'
import type { Bot } from './maker-records'
import { listingLine, listingOf } from './maker-rules'
import { type Send, type UntilShown, withdrawListing } from './makers-store'

/** The form in which one asks for a place in the directory: open for one bot at a time. */
export type Asking = {
  botId: string | null
  ask: (botId: string | null) => void
  send: Send
  /** The form has gone, and what it came to stands in its place: on a small phone, above the view. */
  onSent: () => void
}

const FORM_BUTTON = { listed: 'Change', refused: 'Ask again', none: 'Ask to be listed' }

type Props = Asking & { bot: Bot; untilShown: UntilShown }

/** A bot's place in the directory, and the way into it or out of it. */
export function ListingPart({ bot, untilShown, botId, ask, send, onSent }: Props) {
  const { run, busy, error, say } = useAction({ form: `bot listing ${bot.id}` })
  const listing = listingOf(bot)
  if (botId === bot.id)
    return <ListingForm bot={bot} send={(write) => untilShown(send(write))} onClose={() => ask(null)} onSent={onSent} />

  const withdraw = () =>
    void run('withdraw', () => untilShown(withdrawListing(bot.id)), {
      failed: { ...LISTING_REFUSALS, otherwise: "Couldn't change that. Try again." },
    })
  const takeOff = () =>
    confirmAction(
      'Take it off the list?',
      'It leaves Find a bot. People can still open it by its name, and you can ask again later.',
      'Take it off',
      withdraw,
    )
  const open = () => {
    say(null)
    ask(bot.id)
  }
  const withdrawing = { loading: busy !== null, onPress: listing === 'listed' ? takeOff : withdraw }

  return (
    <View style={styles.part}>
      <LineText line={listingLine(bot)} />
      <View style={styles.buttons}>
        {listing !== 'waiting' && (
          <QuietButton label={FORM_BUTTON[listing]} disabled={botId !== null || busy !== null} onPress={open} />
        )}
        {listing === 'listed' && <QuietButton label="Take it off the list" {...withdrawing} />}
        {listing === 'waiting' && <QuietButton label="Withdraw request" {...withdrawing} />}
      </View>
      <ErrorLine text={error} />
    </View>
  )
}

const styles = StyleSheet.create({
  part: { gap: 10 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
})
