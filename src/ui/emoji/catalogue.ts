export { TONES as SKIN_TONES } from './emoji-text'

/** The small picker's own emoji, in the order it shows them. */
export type EmojiCategory = { id: string; label: string; icon: string }

/**
 * One row of the small picker, built by readEntry from a line of LISTS. The emoji is stored
 * without a skin tone, which is what lets findEmojiEntry match a toned one after stripping it.
 */
export type EmojiEntry = {
  emoji: string
  name: string
  keywords: string[]
  /**
   * Holds the id of an EmojiCategory, such as 'food', not its label.
   */
  category: string
  /**
   * Present only when the source name ends in "*"; otherwise the key is absent rather than false,
   * so test it for truthiness.
   */
  supportsTone?: true
}

/**
 * The order here is also the order of the groups in EMOJI_ENTRIES. Each id must be a key of LISTS
 * too: an id with no list would still yield one entry, with an empty emoji and name.
 */
export const EMOJI_CATEGORIES: EmojiCategory[] = [
  { id: 'people', label: 'Smileys and people', icon: '🙂' },
  { id: 'nature', label: 'Animals and nature', icon: '🌿' },
  { id: 'food', label: 'Food and drink', icon: '🍊' },
  { id: 'activity', label: 'Activity', icon: '⚽' },
  { id: 'travel', label: 'Travel and places', icon: '🌙' },
  { id: 'objects', label: 'Objects', icon: '💡' },
  { id: 'symbols', label: 'Symbols', icon: '🤎' },
  { id: 'flags', label: 'Flags', icon: '🏳️' },
]

/** Emoji, name, search words; a "*" after the name where it takes a skin tone. */
const LISTS: Record<string, string> = {
  people: `
😀 | grinning face | happy joy smile
😃 | smiling face | happy joy
😄 | smiling eyes | joy cheerful
😁 | beaming face | grin proud
😆 | laughing face | haha funny
😅 | sweat smile | relief phew
😂 | tears of joy | laugh cry funny
🤣 | rolling laughing | floor hilarious
😊 | warm smile | blush kind
🙂 | slight smile | okay fine
🥲 | smiling tear | bittersweet
🥰 | smiling hearts | love adore
😍 | heart eyes | love beautiful
😘 | blowing kiss | love
😌 | relieved face | calm peace
😔 | pensive face | sad sorry
😢 | crying face | sad tear
😭 | loudly crying | sob sad
😤 | huffing face | determined annoyed
😡 | angry face | mad rage
🤔 | thinking face | wonder hmm
🫠 | melting face | hot embarrassed
🫢 | open eyes hand | gasp surprise
🤫 | quiet face | secret hush
🫣 | peeking face | shy scared
😴 | sleeping face | tired night
🥱 | yawning face | tired bored
🤗 | hugging face | hug warm
🫶 | heart hands* | love care support
👏 | clapping hands* | bravo applause
🙌 | raised hands* | celebrate hooray
👍 | thumbs up* | yes good agree
👎 | thumbs down* | no bad
🙏 | folded hands* | please thanks hope
💪 | flexed biceps* | strong workout
🤝 | handshake* | deal agree
👋 | waving hand* | hello bye
✍️ | writing hand* | write journal diary
🫂 | people hugging | hug comfort
👀 | eyes | look watch`,
  nature: `
🐶 | dog | pet puppy
🐱 | cat | pet kitten
🐭 | mouse | animal
🐰 | rabbit | bunny
🦊 | fox | animal clever
🐻 | bear | animal strong
🐼 | panda | animal bamboo
🐨 | koala | animal
🦁 | lion | brave
🐸 | frog | animal pond
🐦 | bird | animal song
🦋 | butterfly | change
🐝 | bee | busy honey
🌱 | seedling | grow start plant
🌿 | herb | leaf plant
☘️ | shamrock | luck green
🍀 | four leaf clover | luck green
🌵 | cactus | desert plant
🌲 | evergreen tree | forest hike
🌸 | cherry blossom | flower spring
🌻 | sunflower | flower summer
🌹 | rose | flower love
🍂 | fallen leaf | autumn season
🌊 | wave | sea water beach
🔥 | fire | streak hot warm
✨ | sparkles | magic new shine`,
  food: `
🍎 | red apple | fruit snack
🍊 | orange | fruit juice
🍋 | lemon | fruit sour
🍓 | strawberry | fruit
🍒 | cherries | fruit summer
🍑 | peach | fruit summer
🥑 | avocado | healthy green
🥐 | croissant | breakfast bakery
🍞 | bread | toast bakery
🧀 | cheese | snack dairy
🍳 | cooking | egg breakfast
🍕 | pizza | dinner
🍔 | burger | fast dinner
🍜 | noodles | soup ramen
🍚 | rice | bowl dinner
🍪 | cookie | biscuit sweet
🍫 | chocolate | sweet treat
🎂 | birthday cake | party
☕ | hot drink | coffee tea
🍵 | tea | green calm
🥤 | cup with straw | juice soda
💧 | droplet | water drink thirst`,
  activity: `
⚽ | soccer ball | football sport
🏀 | basketball | sport hoop
🏏 | cricket | bat sport
🎾 | tennis | sport racket
🏋️ | lifting weights* | gym strong
🧘 | meditating* | yoga calm breathe
🏃 | running* | run exercise
🚶 | walking* | walk steps
🚴 | cycling* | bike ride
🎨 | artist palette | paint draw
🎸 | guitar | music band
🎧 | headphones | music listen
🎮 | game controller | play video
🎯 | bullseye | goal target
🧩 | puzzle piece | game
🏆 | trophy | win champion
🥇 | gold medal | first win
🎉 | party popper | celebrate party`,
  travel: `
🚗 | car | drive
🚌 | bus | commute travel
🚲 | bicycle | bike ride
✈️ | airplane | flight trip
🚀 | rocket | launch fast
🏠 | house | home
🏡 | house with garden | home
🏙️ | cityscape | town
🌅 | sunrise | morning
🌇 | sunset city | evening
🌃 | night city | stars
🌍 | earth | world planet
☀️ | sun | sunny day
🌤️ | sun behind cloud | weather mild
🌧️ | rain cloud | weather wet
⛈️ | storm cloud | thunder weather
🌙 | crescent moon | night
⭐ | star | favourite`,
  objects: `
💡 | light bulb | idea think
🕯️ | candle | calm light
📖 | open book | read
📓 | notebook | journal
📝 | memo | note write
✏️ | pencil | write draw
🖊️ | pen | write
📱 | phone | mobile call
💻 | laptop | work computer
⌚ | watch | time
📷 | camera | photo picture
🎁 | gift | present
🔑 | key | unlock
🔒 | locked | private
🔔 | bell | reminder
🧸 | teddy bear | toy
🪴 | potted plant | home
🛏️ | bed | sleep rest tired`,
  symbols: `
❤️ | red heart | love
🧡 | orange heart | love
💛 | yellow heart | love
💚 | green heart | love
💙 | blue heart | love
💜 | purple heart | love
🤎 | brown heart | love
🖤 | black heart | love
🤍 | white heart | love
💔 | broken heart | sad
💞 | revolving hearts | love
💯 | hundred | perfect agree
✅ | check mark | done yes
❌ | cross mark | no wrong
❗ | exclamation | important
❓ | question | ask
♻️ | recycle | again green
🔁 | repeat | again loop
💤 | sleep symbol | tired
♾️ | infinity | forever`,
  flags: `
🏳️ | white flag | peace
🏴 | black flag | banner
🏁 | chequered flag | finish race
🚩 | triangular flag | warning
🇵🇰 | Pakistan flag | pakistan
🇮🇳 | India flag | india
🇧🇩 | Bangladesh flag | bangladesh
🇦🇪 | United Arab Emirates flag | uae emirates
🇸🇦 | Saudi Arabia flag | saudi
🇬🇧 | United Kingdom flag | uk britain
🇺🇸 | United States flag | usa america
🇨🇦 | Canada flag | canada
🇦🇺 | Australia flag | australia
🇹🇷 | Türkiye flag | turkey
🇯🇵 | Japan flag | japan
🇰🇷 | South Korea flag | korea`,
}

/**
 * Turns one line into an entry. '👍 | thumbs up* | yes good agree' gives the name 'thumbs up', the
 * keywords yes, good and agree, and supportsTone true.
 */
function readEntry(category: string, line: string): EmojiEntry {
  // The separator is the bar with a space on both sides, so a line written without those spaces
  // stays in one piece and lands whole in emoji. The defaults keep a short line from throwing.
  const [emoji = '', name = '', words = ''] = line.split(' | ')
  const entry: EmojiEntry = { emoji, name: name.replace('*', ''), keywords: words.split(' '), category }
  // The star is looked for in the raw name, because entry.name has already lost it.
  return name.endsWith('*') ? { ...entry, supportsTone: true } : entry
}

/**
 * Built once, when the module loads. The trim drops the line break that follows each opening
 * backtick, which would otherwise become a blank first entry in every category.
 */
export const EMOJI_ENTRIES: EmojiEntry[] = EMOJI_CATEGORIES.flatMap(({ id }) =>
  (LISTS[id] ?? '')
    .trim()
    .split('\n')
    .map((line) => readEntry(id, line)),
)

/**
 * The range covers the five skin tone modifiers. They lie beyond U+FFFF, so the u flag is needed
 * to match them as whole characters, and g removes every one when an emoji carries several.
 */
const withoutTone = (emoji: string) => emoji.replace(/[\u{1F3FB}-\u{1F3FF}]/gu, '')

/** Puts a tone in the place of any other. */
export function applySkinTone(emoji: string, tone: string): string {
  // Stripping first makes repeated calls replace the tone instead of stacking a second one.
  // Nothing here checks supportsTone; that choice is left to the caller.
  const plain = withoutTone(emoji)
  // An empty tone means going back to the plain emoji.
  if (!tone) return plain
  // U+FE0F is the invisible selector that asks for the colour form of a character. In '✍️' it sits
  // at index 1, after the hand.
  const colour = plain.indexOf('\uFE0F')
  // A modifier has to follow its base character directly, so it goes in before the selector: '✍️'
  // becomes hand, tone, selector. With no selector, as in '👍', the tone is simply appended.
  return colour < 0 ? plain + tone : plain.slice(0, colour) + tone + plain.slice(colour)
}

/**
 * Looks up the entry for an emoji with or without a tone, and gives undefined for one that the
 * small picker doesn't list.
 */
export function findEmojiEntry(emoji: string): EmojiEntry | undefined {
  const plain = withoutTone(emoji)
  // The comparison is exact, selector included: '✍' without U+FE0F doesn't match the listed '✍️'.
  return EMOJI_ENTRIES.find((entry) => entry.emoji === plain)
}
