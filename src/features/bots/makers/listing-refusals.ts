import { BOT_REFUSALS } from '../refusals'

/** What a person reads when the server refuses a bot's place in the directory. */
export const LISTING_REFUSALS = {
  'bot:bad_category': 'Pick where it fits.',
  'bot:needs_description': 'Say in a sentence what it does, so people know before they open it.',
  'bot:bad_description': 'Keep what it does to 300 characters.',
  ...BOT_REFUSALS,
}
