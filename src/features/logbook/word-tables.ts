import type { ActivityKind } from '@/features/health/exercise-types'
import type { Mood } from '@/features/moods/mood-rules'

// The words by which a typed line is read, in English and in Urdu written in either script. Their order decides between them.

const words = (list: string): readonly string[] => list.trim().split(/,\s+/)

export const HOUR_WORDS = words('h, hr, hrs, hour, hours, ghanta, ghante, ghantay, ghanton, گھنٹہ, گھنٹے')

export const MINUTE_WORDS = words('min, mins, minute, minutes, minat')

export const DISTANCE_WORDS = words('k, km, kms, kilometer, kilometers, kilometre, kilometres, mi, mile, miles, meel')

export const SPEND_WORDS = words(`
  spent, spend, spending, spends, paid, pay, paying, bought, buy, buying, purchased, cost, costs, gave, kharcha,
  kharch, kharche, kharida, khareeda, khareedi, kharidi, kharide, ada kiya, ada kiye, diye, lag gaye, lag gaya,
  bhara, خرچ
`)

export const RECEIVED_WORDS = words(`
  received, got paid, get paid, earned, salary, tankhwah, tankhah, kamai, kamaya, refund, refunded, cashback, sold,
  paycheck, paycheque, wages, bonus
`)

/** These mean money that came in, unless it is about a bill: "gas bill aayi". */
export const ARRIVED_WORDS = words('aayi, aaye, mili, mila, mil gaye, mil gayi, mil gaya')

/** They tell of what is still to come or to be paid. */
export const TO_COME_WORDS = words(`
  tomorrow, next week, next month, next [a-z]+day, due(?! to), \\d+ (?:will|i will|i'll) pay, dena hai, jana hai
`)

/** Alone they say too little of a mood. */
export const WEAK_MOOD_WORDS = words(
  'ok, okay, fine, alright, good, great, bad, awesome, amazing, meh, wonderful, so-so',
)

/** What may stand beside words of a mood without saying more. */
export const FILLER_WORDS = words(`
  so, very, really, quite, pretty, a, an, bit, little, kinda, kind, of, too, super, extremely, totally, just, but,
  and, also, day, today, morning, evening, afternoon, night, tonight, now, right, still, overall, the, -, feel,
  feeling, felt, i, im, i'm, am, was, is, had, have, having, been, bohat, bahut, bht, boht, bohot, hoon, hun, hu,
  hai, hain, ho, main, mein, mai, aaj, bas, yaar, yar, abhi, thora, thoda, thori, thodi, kafi, kaafi, zyada,
  mujhe, aa, raha, rahi, rahe, kar, sa, si, se, lag, din, raat, subah, sham, aur, bhi
`)

/** They take back what follows them. */
export const NEGATION_WORDS = words(`
  didn't, didnt, did not, don't, dont, do not, haven't, havent, have not, hadn't, hadnt, wasn't, wasnt, couldn't,
  couldnt, could not, can't, cant, cannot, won't, wont, not, no, never
`)

/** They take back the whole clause, wherever they stand. */
export const SKIP_WORDS = words(`
  skipped, skip, skipping, missed, nahi, nahin, nai, na, chhor diya, chor diya, chhod diya, chod diya, نہیں
`)

export const CATEGORY_WORDS: readonly (readonly [category: string, words: readonly string[]])[] = [
  [
    'food',
    words(`
  lunch, dinner, breakfast, brunch, food, cafe, coffee, chai, tea, restaurant, burger, pizza, snack, snacks, meal,
  takeaway, biryani, shawarma, juice, khana, nashta, dawat, karahi, paratha
`),
  ],
  [
    'groceries',
    words(`
  groceries, grocery, vegetables, veggies, fruit, milk, bread, eggs, supermarket, sabzi, ration, phal, doodh,
  anda, atta, chawal
`),
  ],
  [
    'transport',
    words(`
  uber, careem, bykea, taxi, cab, bus, fuel, petrol, diesel, train, rickshaw, parking, metro, toll, indrive
`),
  ],
  [
    'bills',
    words(`
  bill, bills, electricity, internet, wifi, phone, mobile, recharge, subscription, gas bill, water bill, gas,
  water, bijli, mobile load
`),
  ],
  ['home', words('rent, furniture, repair, repairs, cleaning, plumber, electrician, kiraya')],
  [
    'health',
    words(`
  medicine, medicines, meds, doctor, pharmacy, hospital, clinic, gym membership, gym, dentist, dawai, dawa
`),
  ],
  ['shopping', words('clothes, shoes, shopping, amazon, daraz, shirt, dress, kapray, kapde, joote, jootay')],
  ['fun', words('movie, movies, cinema, game, games, netflix, concert, outing')],
  ['gifts', words('gift, gifts, charity, sadaqah, sadqa, donation, zakat, eidi, tohfa, chanda')],
]

export const ACTIVITY_WORDS: readonly { kind: ActivityKind; label: string; words: readonly string[] }[] = [
  {
    kind: 'run',
    label: 'Run',
    words: words('ran, run, running, jog, jogged, jogging, daurna, daurha, dauda, dauri, daud, دوڑ'),
  },
  {
    kind: 'walk',
    label: 'Walk',
    words: words('walked, walk, walking, hike, hiked, hiking, paidal, sair, chehal qadmi, پیدل'),
  },
  { kind: 'cycle', label: 'Ride', words: words('cycled, cycle, cycling, bike, biked, biking, rode') },
  {
    kind: 'gym',
    label: 'Gym',
    words: words(`
  gym, lifted, lifting, weights, workout, worked out, training, trained, kasrat, warzish, varzish
`),
  },
  { kind: 'stretch', label: 'Stretch', words: words('yoga, stretch, stretched, stretching, pilates') },
  {
    kind: 'sport',
    label: 'Sport',
    words: words(`
  football, cricket, tennis, badminton, basketball, squash, padel, volleyball, khela, khele, kheli, khelta
`),
  },
  { kind: 'other', label: 'Swim', words: words('swim, swam, swimming, tairna, tairaaki, tairaki, tair') },
]

export const MOOD_WORDS: readonly (readonly [mood: Mood, words: readonly string[]])[] = [
  ['down', words('low, sad, down, blue, depressed, lonely, bad, awful, terrible, rough')],
  ['okay', words('ok, okay, fine, alright, meh, so-so')],
  ['happy', words('happy, great, good, amazing, wonderful, awesome, glad, joyful')],
  ['anxious', words('anxious, nervous, worried, scared, uneasy, on edge')],
  ['tired', words('tired, exhausted, sleepy, drained, worn out')],
  ['overwhelmed', words('overwhelmed, stressed, swamped')],
  ['frustrated', words('frustrated, angry, annoyed, irritated, mad')],
  ['calm', words('calm, peaceful, relaxed, at peace')],
  ['grateful', words('grateful, thankful, blessed')],
  ['loved', words('loved')],
  ['strong', words('strong, confident')],
  ['motivated', words('motivated, energised, energized, pumped')],
  ['lazy', words('lazy, unmotivated')],
  ['thinking', words('thoughtful, reflective')],
  ['growing', words('hopeful, growing')],
]

export const URDU_MOOD_WORDS: readonly (readonly [mood: Mood, words: readonly string[]])[] = [
  [
    'tired',
    words(`
  thaka hua, thaki hui, thaka, thaki, thakan, thakawat, thak gaya, thak gayi, تھکا, تھکی
`),
  ],
  [
    'down',
    words(`
  udaas, udas, bura lag raha, bura lag rha, akela, akeli, dil bhaari, dil bhari, dil bohat bhaari, dil bahut
  bhaari, اداس
`),
  ],
  ['happy', words('khush, mazay mein, maze mein, acha lag raha, achha lag raha, خوش')],
  ['anxious', words('pareshan, pareshaan, ghabrahat, ghabra, bechain, bechaini, پریشان')],
  ['overwhelmed', words('stress, bohat zyada kaam')],
  ['frustrated', words('ghussa, gussa, naraz, naraaz, غصہ')],
  ['calm', words('sukoon, sukun')],
  ['grateful', words('shukar, shukr')],
  ['okay', words('theek hoon, theek hun, theek thaak, thik hoon')],
  ['lazy', words('sust, kaahil, kahil')],
]

/** A number before one of these measures something else than money. */
export const MEASURE_WORDS = words(`
  km, kms, kilomet[a-z]*, mi, mile, miles, meel, x\\s*\\d, set, sets, rep, reps, glass, glasses, cup, cups, litre, litres,
  liter, liters, ltr, ltrs, l, ml, bottle, bottles, kg, kgs, kilo, kilos, gram, grams, gm, gms, g, pcs, piece, pieces, times,
  people, persons, steps, floors, pages, kcal, calories, cal, cals, day, days, week, weeks, month, months, year, years, yrs, am, pm, st, nd, rd, th
`)

/** What a word after a number makes of it. */
export const MULTIPLIERS: Readonly<Record<string, number>> = {
  k: 1000,
  thousand: 1000,
  hazaar: 1000,
  hazar: 1000,
  lakh: 100_000,
  lakhs: 100_000,
  lac: 100_000,
  lacs: 100_000,
  hundred: 100,
  sau: 100,
  p: 0.01,
  pence: 0.01,
  cent: 0.01,
  cents: 0.01,
}

export type CurrencyMark = {
  code: string
  /** Count anywhere, also beside a letter. */
  signs: readonly string[]
  words: readonly string[]
  /** Other currencies that people call the same, and which these then mean for whoever uses them. */
  alike?: { codes: readonly string[]; by: readonly string[] }
}

const RUPEES = words('rs, rs., rupee, rupees, rupay, rupaye, rupe, روپے, روپیہ')

export const CURRENCY_MARKS: readonly CurrencyMark[] = [
  // Before the dollar, whose sign they hold.
  { code: 'CAD', signs: [], words: ['ca$'] },
  { code: 'AUD', signs: [], words: ['a$'] },
  { code: 'PKR', signs: [], words: ['pkr', ...RUPEES], alike: { codes: ['INR'], by: RUPEES } },
  { code: 'INR', signs: ['₹'], words: ['inr'] },
  {
    code: 'USD',
    signs: ['$'],
    words: words('usd, dollar, dollars'),
    alike: { codes: ['CAD', 'AUD'], by: words('$, dollar, dollars') },
  },
  { code: 'GBP', signs: ['£'], words: words('gbp, pound, pounds') },
  { code: 'EUR', signs: ['€'], words: words('eur, euro, euros') },
  { code: 'AED', signs: [], words: words('aed, dirham, dirhams') },
  { code: 'SAR', signs: [], words: words('sar, riyal, riyals') },
  { code: 'BDT', signs: [], words: words('tk, bdt, taka') },
  { code: 'TRY', signs: ['₺'], words: [] },
  { code: 'MYR', signs: [], words: ['rm'] },
  { code: 'NGN', signs: ['₦'], words: [] },
  { code: 'JPY', signs: ['¥', '￥'], words: [] },
]

/** They also mean something else ("sar", a head), and count as money only beside a number. */
export const ONLY_BESIDE_NUMBERS: readonly string[] = ['sar', 'rm', 'ca$', 'a$']

const known = new Set(
  [
    ...[HOUR_WORDS, MINUTE_WORDS, DISTANCE_WORDS, SPEND_WORDS, RECEIVED_WORDS, ARRIVED_WORDS, FILLER_WORDS],
    ...[NEGATION_WORDS, SKIP_WORDS, MEASURE_WORDS, Object.keys(MULTIPLIERS)],
    ...[...CATEGORY_WORDS, ...MOOD_WORDS, ...URDU_MOOD_WORDS].map(([, list]) => list),
    ...[...ACTIVITY_WORDS, ...CURRENCY_MARKS].map((row) => row.words),
    [
      'yesterday',
      'kal',
      'parson',
      'last',
      'before',
      'ago',
      'tomorrow',
      'sunday',
      'monday',
      'tuesday',
      'wednesday',
      'thursday',
      'friday',
      'saturday',
    ],
  ].flatMap((list) => list.flatMap((word) => word.split(' '))),
)

/** Whether a single word means something to the reader already. */
export const isKnownWord = (word: string): boolean => known.has(word)
