/**
 * What a person reads when the server refuses something about a bot, for `failureWords`. Each write adds what it says
 * `otherwise`.
 */
export const BOT_REFUSALS = {
  'bot:bad_username':
    'A bot\'s name is 5 to 30 letters, numbers or _, starts with a letter and ends in "bot", like mood_helper_bot.',
  'bot:bad_name': 'Give it a display name, up to 40 characters.',
  'bot:too_many': 'You can have up to 5 bots.',
  'bot:username_taken': 'That name is taken. Try another.',
  'bot:not_yours': "That isn't your bot.",
  'bot:stopped': "Wendlow stopped this bot, so it can't be changed.",
  'bot:not_found': 'No bot by that name.',
  'bot:blocked': 'You blocked this bot. Unblock it to write to it.',
  'bot:unavailable': "This bot isn't taking messages right now.",
  'bot:slow_down': 'Slow down a little, then try again.',
  'bot:bad_button': 'That button no longer works.',
  'bot:not_editable': "This message can't be changed anymore.",
  'bot:bad_text': 'Write something first, up to 4096 characters.',
  missing: "Bots aren't on yet.",
} as const
