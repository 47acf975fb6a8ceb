/*
 * Collects a category and a description for one bot and sends them as a request to be listed. Both
 * start from what the bot has now and are kept in a draft while they are edited. Sending goes
 * through run, draft.save and the caller's send to requestListing, whereas cancelling drops the
 * draft.
 */
import { StyleSheet, View } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { useUserId } from '@/core/session/session'
import { ButtonRow } from '@/ui/foot'
import { Chip, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { CardTitle } from './card-title'
import { BOT_CATEGORIES, categoryLabel } from './categories'
import { LISTING_REFUSALS } from './listing-refusals'
import type { Bot } from './maker-records'
import { listingOf } from './maker-rules'
import { requestListing, type Send } from './makers-store'

type Props = { bot: Bot; send: Send; onClose: () => void; onSent: () => void }

/** Asks for a bot's place in the directory, or for a change of it. */
export function ListingForm({ bot, send, onClose, onSent }: Props) {
  const uid = useUserId()
  // Names both bot and person, so that what is typed for one bot never turns up in the form of
  // another, or under another account.
  const key = `wendlow:bot-listing:draft:${bot.id}:${uid}`
  const draft = useDraft(key, {
    category: bot.category,
    description: bot.description ?? '',
  })
  const { run, busy, error, say } = useAction({ form: key, close: onClose })
  const { category, description } = draft.value
  const change = (part: Partial<typeof draft.value>) => {
    // The message is about the last try, and no longer fits once a field changes.
    say(null)
    draft.change(part)
  }
  const close = () => {
    // Cancelling gives up what was typed, unlike in MakeBot, where it stays. The form closes
    // without waiting for this.
    void draft.drop()
    onClose()
  }
  const request = () => {
    // The button is disabled without a category; this check also narrows the type for
    // requestListing.
    if (!category) return
    void run('send', () => draft.save(() => send(() => requestListing(bot.id, category, description))), {
      failed: { ...LISTING_REFUSALS, otherwise: "Couldn't send that. Try again." },
      // The order counts: onClose takes the form away, then onSent lets the page scroll to the
      // card that stands there instead.
      close: () => {
        onClose()
        onSent()
      },
    })
  }

  return (
    <View style={styles.form}>
      <CardTitle text="Ask to be listed in Find a bot" />
      <Soft
        text={
          listingOf(bot) === 'listed'
            ? 'Wendlow looks again before a change shows, so it leaves the list until then.'
            : 'Wendlow looks at each bot before it shows. Pick where it fits and say what it does.'
        }
      />
      <ChipRow>
        {BOT_CATEGORIES.map((one) => (
          <Chip
            key={one}
            label={categoryLabel(one)}
            selected={one === category}
            onPress={() => change({ category: one })}
          />
        ))}
      </ChipRow>
      <TextBox
        multiline
        value={description}
        onChangeText={(text) => change({ description: text })}
        placeholder="What it does, in a sentence"
        maxLength={300}
      />
      <ErrorLine text={error} />
      <ButtonRow>
        <QuietButton label="Cancel" disabled={busy !== null} onPress={close} />
        <PrintedButton
          small
          label="Send request"
          disabled={!category || description.trim() === ''}
          loading={busy !== null}
          onPress={request}
        />
      </ButtonRow>
    </View>
  )
}

const styles = StyleSheet.create({ form: { gap: 12 } })
