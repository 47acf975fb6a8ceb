import type { Person } from '@/core/data/people'
import { clampFutureDay, futureDayLabel, latestFutureDay, presetDay, untilLabel } from './future/future-days'
import { parseLetterToken } from './letter-links'
import { paperFor } from './letter-looks'
import {
  arrivedLabel,
  deliveryFor,
  envelopePreview,
  isSameLetter,
  letterProblem,
  nextPostRound,
  postRoundLabel,
  replySubject,
} from './letter-rules'
import { penFriendNamed } from './pen-friends/address-book'

const at = (time: string) => new Date(`2026-03-10T${time}`)

test.each([
  ['07:59', '2026-03-10T09:00', 'the morning post'],
  ['08:00', '2026-03-10T09:00', 'the morning post'],
  ['08:00:00.001', '2026-03-10T15:00', 'the afternoon post'],
  ['20:00', '2026-03-10T21:00', 'the evening post'],
  ['20:00:00.001', '2026-03-11T09:00', 'the morning post'],
])('a letter posted at %s lands at %s', (posted, lands, post) => {
  expect(deliveryFor(at(posted))).toEqual(new Date(lands))
  expect(postRoundLabel(deliveryFor(at(posted)))).toBe(post)
  expect(nextPostRound(nextPostRound(at(posted)))).toEqual(nextPostRound(at(posted)))
})

test.each([
  [89, 'arrived just now'],
  [120, 'arrived 2 minutes ago'],
  [59 * 60 + 40, 'arrived 1 hour ago'],
  [30 * 3600, 'arrived yesterday'],
  [39 * 3600, 'arrived Mar 8'],
  [47.5 * 3600, 'arrived Mar 8'],
])('%s seconds after it came a letter has %s', (seconds, label) => {
  const now = at('12:00')
  expect(arrivedLabel(new Date(now.getTime() - seconds * 1000).toISOString(), now)).toBe(label)
})

test.each([
  [{ body: ` ${'a'.repeat(39)} `, viaLink: true }, 'too_short'],
  [{ body: 'a'.repeat(40), viaLink: true }, null],
  [{ body: ' ', subject: 'a'.repeat(200) }, 'empty'],
  [{ body: 'a'.repeat(40), subject: 'a'.repeat(121), viaLink: true }, 'subject_too_long'],
  [{ body: 'a'.repeat(40) }, 'no_recipient'],
])('%j is %s', (letter, problem) => expect(letterProblem(letter)).toBe(problem))

test('an envelope shows the beginning, cut between words', () => {
  expect(envelopePreview(`a\n${'b'.repeat(88)}`)).toBe(`a ${'b'.repeat(88)}`)
  expect(envelopePreview(`${'a'.repeat(55)} ${'b'.repeat(60)}`)).toBe(`${'a'.repeat(55)}…`)
  expect(envelopePreview(`${'a'.repeat(54)} ${'b'.repeat(60)}`)).toHaveLength(91)
})

test.each([
  ['Re: RE:re:  Plans', 'Re: Plans'],
  ['Re:', ''],
  ['Reunion', 'Re: Reunion'],
  [`${'a'.repeat(115)}🌙`, `Re: ${'a'.repeat(115)}`],
])('the answer to "%s" is about "%s"', (subject, answer) => expect(replySubject(subject)).toBe(answer))

const hex = 'AB12'.repeat(10)
test.each([
  [` ${hex} `, hex.toLowerCase()],
  [hex.slice(0, 31), null],
  [`wendlownative://letters?letter=${hex}`, hex.toLowerCase()],
  [`https://a.b/x?y=1&token=${hex}&z=2`, hex.toLowerCase()],
  [`https://a.b/letter/${hex}`, hex.toLowerCase()],
  [`?letter=zz${hex} ${hex}`, null],
  ['Dear Ann', null],
])('"%s" opens %s', (text, token) => expect(parseLetterToken(text)).toBe(token))

test('an unknown paper is plain, and at night takes the line of the look', () => {
  expect(paperFor('toString', { isNight: true, line: '#123' })).toEqual({ bg: '#22211E', ink: '#E8E4E6', rule: '#123' })
})

test('the days on which a letter to oneself can come', () => {
  expect(presetDay('6m', '2026-08-31')).toBe('2027-02-28')
  expect(latestFutureDay('2028-02-29')).toBe('2038-02-28')
  expect(['2026-03-05', '2040-01-01', 'soon', '2030-06-15'].map((day) => clampFutureDay(day, '2026-03-01'))).toEqual([
    '2026-03-08',
    '2036-03-01',
    '2026-03-08',
    '2030-06-15',
  ])
  expect(futureDayLabel('2027-02-28')).toBe('February 28, 2027')
})

test.each([
  ['2026-03-10', 'today'],
  ['2026-03-11', 'tomorrow'],
  ['2026-03-12', 'in 2 days'],
  ['2026-04-23', 'in 44 days'],
  ['2026-04-24', 'in about 1 month'],
  ['2027-08-23', 'in about 17 months'],
  ['2027-09-01', 'in about 1 year'],
  ['2036-03-07', 'in about 10 years'],
])('a letter that comes in the morning of %s opens %s', (day, label) => {
  const labels = ['07:30', '23:30'].map((time) => untilLabel(new Date(`${day}T09:00`).toISOString(), at(time)))
  expect(labels).toEqual([label, label])
})

const LAKE = 'Dear Ben, the lake is frozen and we walk across it.'
const CHINESE = '小明你好，湖面已经结冰了，我们每天从上面走过去买面包，孩子们都很高兴，外婆也来了，你什么时候来看我们？'
const THAI = 'สวัสดีเบน ทะเลสาบเป็นน้ำแข็งแล้ว เราเดินข้ามไปซื้อขนมปังทุกวัน'
test.each([
  [LAKE, 'Dear Ben, the lake is frozen and we walk acros it. Come soon!', true],
  [LAKE, 'Dear Ann, the lake is frozen and we walk across it.', false],
  [LAKE, 'Dear Ben, here everybody has a cold and nobody goes out.', false],
  [CHINESE, CHINESE.replace('结冰', '解冻'), true],
  [CHINESE, CHINESE.replace('小明', '小红'), false],
  [
    CHINESE,
    '小明你好，这里大家都感冒了，中午以前没有人出门，医生说下个星期会好一点，我们在家里看书喝茶，等你的信。',
    false,
  ],
  [THAI, THAI.replace('ขนมปัง', 'ขนมปัว'), true],
])('"%s" and "%s"', (before, now, isSame) => expect(isSameLetter(before, now)).toBe(isSame))

test('a typed name means one pen friend or nobody', () => {
  const person = (id: string, display_name: string, username: string): Person => ({
    id,
    display_name,
    username,
    avatar_url: null,
  })
  const friends = [
    person('1', 'Ann Lee', 'ann'),
    person('2', 'Bo', 'lee'),
    person('3', 'Bo', 'bo'),
    person('4', 'Cy Day', 'c'),
  ]
  const found = ['@LEE', 'Bo', 'ann lee', 'cy', '', 'nobody'].map((name) => penFriendNamed(name, friends)?.id)
  expect(found).toEqual(['2', undefined, '1', '4', undefined, undefined])
})
