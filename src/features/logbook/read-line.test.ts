import { CURRENCIES } from '@/features/money/amounts'
import { asMoney } from './conversation'
import { type ParsedLogLine, parseLine } from './read-clause'
import { parseLines } from './read-line'

const NOW = new Date(2025, 2, 12, 15)

/** "money 500 PKR food(lunch) spent 12 kal", with the note where it isn't the clause. */
function short(item: ParsedLogLine, clause?: string): string {
  if (item.kind === 'command') return `/${item.command}`
  const day = `${item.date.slice(8)}${'dayAsk' in item && item.dayAsk ? ` ${item.dayAsk}` : ''}`
  if (item.kind === 'unknown') return `? ${item.text} ${day}`
  const note = 'note' in item && item.note !== clause ? ` "${item.note}"` : ''
  if (item.kind === 'checkin') return `${item.mood} ${day}${note}`
  if (item.kind === 'money') {
    const category = `${item.category}${item.categoryWord ? `(${item.categoryWord})` : ''}`
    return `${item.direction} ${item.amount}${item.currency ?? ''} ${category} ${day}${note}`
  }
  return [item.label, item.minutes && `${item.minutes}min`, item.distanceM && `${item.distanceM}m`, item.detail, day]
    .filter(Boolean)
    .join(' ')
}

test.each<[typed: string, read: string]>([
  ['spent 500 on lunch', 'spent 500 food(lunch) 12'],
  ['Rs.1,50,000 rent', 'spent 150000PKR home(rent) 12'],
  ['lunch 500 coffee 200', 'spent 500 food(lunch) 12'],
  ['paid 500 to 03001234567 for lunch', 'spent 500 food(lunch) 12'],
  ['paid 500 to 0300-1234567 for lunch', 'spent 500 food(lunch) 12'],
  ['lunch with 0300 123-4567', '? lunch with 0300 123-4567 12'],
  ['2 lakh salary aayi', 'received 200000 other 12'],
  ['got 5000 from abbu', 'received 5000 other 12'],
  ['gas bill aayi 3000', 'spent 3000 bills(bill) 12'],
  ['had 2 chai', '? had 2 chai 12'],
  ['paid 5 for chai', 'spent 5 food(chai) 12'],
  ['$5', 'spent 5USD other 12'],
  ['5 pm coffee', '? 5 pm coffee 12'],
  ['chai 1,00', 'spent 1 food(chai) 12'],
  ['chai 1,000.50', 'spent 1000.5 food(chai) 12'],
  ['ran 5k', 'Run 5000m 12'],
  ['gym 2000', 'Gym 12'],
  ['paid 2000 for gym', 'spent 2000 health(gym) 12'],
  ['walked 3 km in 40 min', 'Walk 40min 3000m 12'],
  ['gym 1h 30', 'Gym 90min 12'],
  ['gym 2 hours 90', 'Gym 120min 12'],
  ['walked 1 hour 5 km', 'Walk 60min 5000m 12'],
  ['gym 1 hour 3 sets of 10', 'Gym 60min 3 x 10 12'],
  ['aadha ghanta sair', 'Walk 30min 12'],
  ['dedh ghanta cricket', 'Sport 90min 12'],
  ['gym 700 min', 'Gym 12'],
  ['3 sets of 10 pushups workout', 'Gym 3 x 10 12'],
  ['swam 1 mile', 'Swim 1609m 12'],
  ["didn't go to the gym", "? didn't go to the gym 12"],
  ['gym nahi gaya', '? gym nahi gaya 12'],
  ['workout with skipping rope 15 min', 'Gym 15min 12'],
  ['feeling very tired after work', 'tired 12 "after work"'],
  ["I'm feeling tired after work", 'tired 12 "after work"'],
  ["I'm feeling tired today", 'tired 12 ""'],
  ['mood: happy', 'happy 12 ""'],
  ["I'm so-so", 'okay 12 ""'],
  ['good day', 'happy 12 ""'],
  ['ok', '? ok 12'],
  ['happy but tired', 'happy 12'],
  ['not feeling good', '? not feeling good 12'],
  ['kal udaas tha', 'down 11'],
  ['monday gym 45 min', 'Gym 45min 10'],
  ['last wednesday gym', 'Gym 05'],
  ['gym monday sunday', 'Gym 09'],
  ['parson 1500 doodh', 'spent 1500 groceries(doodh) 10 parson'],
  ['/weekly', '/help'],
  ['/money this month', '/money_month'],
  ['/ 500 lunch', 'spent 500 food(lunch) 12'],
  ['۵۰۰ خرچ', 'spent 500 other 12 "500 خرچ"'],
  // What is paid stands beside the currency, and a thousand written with a point is no price of one and a half.
  ['$5 for 12 eggs', 'spent 5USD groceries(eggs) 12'],
  ['lunch 1.500', '? lunch 1.500 12'],
  // People everywhere write their numbers in their own way.
  ['lunch 3,50', 'spent 3.5 food(lunch) 12'],
  ['lunch .50', '? lunch .50 12'],
  ['lunch 3.50', 'spent 3.5 food(lunch) 12'],
  ['rent 1.250,50', 'spent 1250.5 home(rent) 12'],
  ['rent 12 000', 'spent 12000 home(rent) 12 "rent 12,000"'],
  ['rent 1’250', 'spent 1250 home(rent) 12 "rent 1,250"'],
  ['rent 1 500 000', 'spent 1500000 home(rent) 12 "rent 1,500,000"'],
  ['rent 12 000 2 rooms', 'spent 12000 home(rent) 12 "rent 12,000 2 rooms"'],
  ['call 0800 000 123', '? call 0800 000 123 12'],
  ['lunch 12.50 at 13:30', 'spent 12.5 food(lunch) 12'],
  ['13:30 lunch 12.50', 'spent 12.5 food(lunch) 12'],
  ['lunch at 13:30', '? lunch at 13:30 12'],
  ['lunch: 12', 'spent 12 food(lunch) 12'],
  ['ran 5 km in 27:30 min', 'Run 5000m 12'],
  ['gym 1,200 min', 'Gym 12'],
  ['2 chai 250', 'spent 250 food(chai) 12'],
  ['water 2,5 l', '? water 2,5 l 12'],
  ['rent 1.250.000', 'spent 1250000 home(rent) 12'],
  ['petrol 2,5k', 'spent 2500 transport(petrol) 12'],
  ['১২০ lunch', 'spent 120 food(lunch) 12 "120 lunch"'],
  ['ran 5,2 km', 'Run 5200m 12'],
  ['ran 42,195 km', 'Run 42195m 12'],
  ['ran 42.195km', 'Run 42195m 12'],
  ['ran 1,000 km', 'Run 12'],
  ['cycled 1.000,5 km', 'Ride 12'],
  ['ran .5 km', 'Run 500m 12'],
  ['ran ٥،٢ km', 'Run 5200m 12'],
  ['gym 1,5 hours', 'Gym 90min 12'],
  ['ran 12.5 min', 'Run 13min 12'],
  ['ran 1 hour 5.2 km', 'Run 60min 5200m 12'],
  ['ran 1.2.3 km', 'Run 12'],
  // A headache, and news about somebody else.
  ['sar dard ki dawai 200', 'spent 200 health(dawai) 12'],
  ['dawai 200 sar', 'spent 200SAR health(dawai) 12'],
  ['told him sad news', '? told him sad news 12'],
  // Who gives, pays or sells to whom.
  ['Mum gave me £50', 'received 50GBP other 12'],
  ['Tom paid me back £20', 'received 20GBP other 12'],
  ['Dad sent me $100', 'received 100USD other 12'],
  ['Refund from Zara £30', 'received 30GBP other 12'],
  ['got $1,200 from work', 'received 1200USD other 12'],
  ['got a taxi from the airport 35', 'spent 35 transport(taxi) 12'],
  ['got a new phone from Apple 900', 'spent 900 bills(phone) 12'],
  ['got a gym pass from the hotel 5', 'spent 5 health(gym) 12'],
  ['got back from gym 45', 'Gym 12'],
  ['got petrol money from work 2000', 'received 2000 transport(petrol) 12'],
  ['got payment from uber 5000', 'received 5000 transport(uber) 12'],
  ['got internet allowance from work 3000', 'received 3000 bills(internet) 12'],
  ['refund for the shoes I bought 30', 'received 30 shopping(shoes) 12'],
  ['Sold old phone £80', 'received 80GBP bills(phone) 12'],
  ['Paycheck $1,800', 'received 1800USD other 12'],
  ['gave mum 50', 'spent 50 other 12'],
  ['paid Tom 20', 'spent 20 other 12'],
  ['paid US$20 for lunch', 'spent 20USD food(lunch) 12'],
  ['paid wages 500', 'spent 500 other 12'],
  ['maid salary 15000', 'spent 15000 other 12'],
  ['maid salary with bonus 17000', 'spent 17000 other 12'],
  ['received driver wages 500', 'received 500 other 12'],
  // Not every number is money, nor a whole of it.
  ['Coffee 80p', 'spent 0.8 food(coffee) 12'],
  ['lunch 12.50 with 15% tip', 'spent 12.5 food(lunch) 12'],
  ['snack 75 cents', 'spent 0.75 food(snack) 12'],
  ['lunch 12 p.m.', '? lunch 12 p.m. 12'],
  ['spent 1h30 cooking dinner', '? spent 1h30 cooking dinner 12'],
  ['spent 1 hour 30m cooking dinner', '? spent 1 hour 30m cooking dinner 12'],
  ['paid cleaner 2 hours 50', 'spent 50 other 12'],
  ['Weighed 160 pounds', '? Weighed 160 pounds 12'],
  ['Lost 3 pounds', '? Lost 3 pounds 12'],
  ['new key for the lost one 20 pounds', 'spent 20GBP other 12'],
  ['lunch 3 pounds', 'spent 3GBP food(lunch) 12'],
  ['Lunch at 12.30', '? Lunch at 12.30 12'],
  ['Dentist at 9.30', '? Dentist at 9.30 12'],
  ['Lunch at 12', '? Lunch at 12 12'],
  ['Lunch at 12 £8.50', 'spent 8.5GBP food(lunch) 12'],
  ['dinner at 8 45', 'spent 45 food(dinner) 12'],
  ['petrol at 12 dollars', 'spent 12USD transport(petrol) 12'],
  ['Doctor on 15 March', '? Doctor on 15 March 12'],
  ['dentist on March 15 80', 'spent 80 health(dentist) 12'],
  ['rent 800 march', 'spent 800 home(rent) 12'],
  ['Bought 12 eggs for 3.50', 'spent 3.5 groceries(eggs) 12'],
  ['bought 60 dollars dinner for 2', 'spent 60USD food(dinner) 12'],
  ['bought 20 petrol for 2 cars', 'spent 20 transport(petrol) 12'],
  ["Gift for Tom's 30th 25", 'spent 25 gifts(gift) 12'],
  ['Rent 1 200', '? Rent 1 200 12'],
  // Days that are told in other words, and one that is still to come.
  ['Gym tomorrow 45 min', '? Gym tomorrow 45 min 12'],
  ['next friday gym', '? next friday gym 12'],
  ['rent dena hai 25000', '? rent dena hai 25000 12'],
  ['I have to pay rent 1450', '? I have to pay rent 1450 12'],
  ['will pay rent 1450 on friday', '? will pay rent 1450 on friday 07'],
  ['need to save 500 for rent', '? need to save 500 for rent 12'],
  ['Tom owes me $20', '? Tom owes me $20 12'],
  ['dinner 60 Tom owes me half', 'spent 60 food(dinner) 12'],
  ['Tom will pay me 20', '? Tom will pay me 20 12'],
  ['dinner 60 Tom will pay half', 'spent 60 food(dinner) 12'],
  ["I'll pay rent 1450", "? I'll pay rent 1450 12"],
  ["yoga 30 min I'll pay monthly", 'Stretch 30min 12'],
  ['rent 1450 will pay on friday', '? rent 1450 will pay on friday 07'],
  ['rent to be paid tomorrow 1450', '? rent to be paid tomorrow 1450 12'],
  ['rent due friday not yet paid 1450', '? rent due friday not yet paid 1450 07'],
  ['plan for tomorrow gym 45 min', '? plan for tomorrow gym 45 min 12'],
  ['plan for tomorrow dentist 11', '? plan for tomorrow dentist 11 12'],
  ['last gym till next week 45 min', 'Gym 45min 12'],
  ['past due bill paid 120', 'spent 120 bills(bill) 12'],
  ['booked a train next monday 45', 'spent 45 transport(train) 12'],
  ['forgot to log lunch 500', 'spent 500 food(lunch) 12'],
  ['forgot to track lunch 500', 'spent 500 food(lunch) 12'],
  ["paid 50 for tomorrow's dinner", 'spent 50 food(dinner) 12'],
  ['bought a train ticket for tomorrow 30 dollars', 'spent 30USD transport(train) 12'],
  ['groceries for tomorrow 25', 'spent 25 groceries(groceries) 12'],
  ['worried about tomorrow, feeling anxious', 'anxious 12 "worried about tomorrow,"'],
  ['Last night dinner 40', 'spent 40 food(dinner) 11'],
  ['dinner 40 2 days ago', 'spent 40 food(dinner) 10'],
  ['dinner 40 five days ago', 'spent 40 food(dinner) 07'],
  ['dinner 40 a week ago', 'spent 40 food(dinner) 05'],
  ['dinner 40 the day before yesterday', 'spent 40 food(dinner) 10'],
  ['dinner 40 on Mon', 'spent 40 food(dinner) 10'],
  ['gym last thurs 30 min', 'Gym 30min 06'],
  ['spent 12 on sun cream', 'spent 12 other 12'],
  // Words of a sport without any.
  ['Running late 20 minutes', '? Running late 20 minutes 12'],
  ['Watched the football 90 min', '? Watched the football 90 min 12'],
  ["I'm too tired for gym", "? I'm too tired for gym 12"],
  ['too tired for cooking pizza 22', 'spent 22 food(pizza) 12'],
  ['gym fees 3000', 'spent 3000 health(gym) 12'],
  ['running shoes 110', 'spent 110 shopping(shoes) 12'],
  ['watched tv while cycling 30 min', 'Ride 30min 12'],
  ['Walked 8k steps', 'Walk 12'],
  ['Gym 1 1/2 hours', 'Gym 90min 12'],
  ['ran 1/2 mile', 'Run 805m 12'],
])('%s', (typed, read) => {
  expect(short(parseLine(typed, NOW), typed)).toBe(read)
})

test('each currency of Money is known by its sign', () => {
  const read = CURRENCIES.map(({ code, symbol }) => {
    const item = parseLine(`paid ${symbol}500`, NOW)
    return item.kind === 'money' && `${item.amount} ${item.currency}` === `500 ${code}` ? '' : code
  })
  expect(read.join('')).toBe('')
  expect(short(parseLine('farm eggs 500', NOW), 'farm eggs 500')).toBe('spent 500 groceries(eggs) 12')
})

test('what is no amount in yen becomes none by being called money', () => {
  const item = parseLine('lunch 12.50', NOW, [], 'JPY')
  const isUnknown = item.kind === 'unknown'
  expect(isUnknown && [asMoney({ ...item, part: false }, 'JPY'), asMoney({ ...item, part: false }, 'EUR')]).toEqual([
    null,
    expect.objectContaining({ amount: 12.5 }),
  ])
})

test('"$" and "Rs" mean the own dollar and rupee, and learned words come first', () => {
  const currency = (typed: string, own: string) => {
    const item = parseLine(typed, NOW, [], own)
    return item.kind === 'money' && item.currency
  }
  expect([
    currency('$12', 'CAD'),
    currency('12 usd', 'CAD'),
    currency('Rs 500', 'INR'),
    currency('$12', 'PKR'),
  ]).toEqual(['CAD', 'USD', 'INR', 'USD'])
  expect(short(parseLine('netflix 1500', NOW, [['netflix', 'bills']]), 'netflix 1500')).toBe(
    'spent 1500 bills(netflix) 12',
  )
})

test.each<[typed: string, ...read: string[]]>([
  ['lunch 500 coffee 200', 'spent 500 food(lunch) 12 "lunch 500"', 'spent 200 food(coffee) 12 "coffee 200"'],
  ['uber 300 tip 50', 'spent 300 transport(uber) 12'],
  ['lunch, 500', 'spent 500 food(lunch) 12'],
  ['lunch 500, 200', 'spent 500 food(lunch) 12 "lunch 500"', '? 200 12'],
  ['coffee 300, chai', 'spent 300 food(coffee) 12'],
  ['milk, bread, eggs 12', 'spent 12 groceries(eggs) 12'],
  ['ran 5k, 30 min', 'Run 30min 5000m 12'],
  ['30 min, walk', 'Walk 30min 12'],
  ['tired, sad', 'tired 12'],
  ['ok, tired', 'okay 12'],
  ['kal petrol 3000 aur gym 1 ghanta', 'spent 3000 transport(petrol) 11 kal "kal petrol 3000"', 'Gym 60min 11 kal'],
  ['kal gym, aaj 500 ka petrol', 'Gym 11 kal', 'spent 500 transport(petrol) 12 "aaj 500 ka petrol"'],
  [
    'yesterday lunch 800, dinner 1200',
    'spent 800 food(lunch) 11 "yesterday lunch 800"',
    'spent 1200 food(dinner) 11 "dinner 1200"',
  ],
  ['yesterday gym 30 min, feeling tired', 'Gym 30min 11', 'tired 12 ""'],
  ['parson salary mili 50k', 'received 50000 other 10 parson'],
  ['Rs. 500 dawai', 'spent 500PKR health(dawai) 12'],
  ["didn't buy coffee, walked 20 min", "? didn't buy coffee 12", 'Walk 20min 12'],
  ['lunch 500, /week', 'spent 500 food(lunch) 12 "lunch 500"', '? /week 12'],
  ['/week', '/week'],
  ['lunch 500\nfeeling tired', 'spent 500 food(lunch) 12 "lunch 500"', 'tired 12 ""'],
  [', ; !', '? , ; ! 12'],
  ['  '],
])('%j', (typed, ...read) => {
  expect(parseLines(typed, NOW).map((item) => short(item, typed))).toEqual(read)
})

test('what is too much for one line stays together', () => {
  const typed = 'chai 50, samosa 40, bus 30, lunch 400, coffee 250, petrol 3000, uber 600, movie 1200, pizza 900'
  const items = parseLines(typed, NOW)
  expect(items).toHaveLength(8)
  expect(items.at(-1)).toMatchObject({ kind: 'unknown', text: 'movie 1200, pizza 900' })
})
