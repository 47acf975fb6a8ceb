/*
 * Runs the store's functions against the backend and reads the results back through the loaders.
 * Each test signs in as its own new person, so exact comparisons such as a whole list of years see
 * only that test's rows. Within a test the steps build on each other: a later expectation depends
 * on the rows that earlier saves left, so their order matters.
 */
import type { Answer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { keepCopy, readCopy } from '@/core/data/copies'
import { uuidv4 } from '@/core/ids'
import { newPerson, type Person } from '../../../backend/testing'
import {
  addQaza,
  deleteNotes,
  loadAnswers,
  loadFaith,
  loadPrayers,
  loadQaza,
  loadRamadanDays,
  loadRoutineTimes,
  saveAnswer,
  saveFaith,
  saveRamadan,
  saveRamadanDay,
  setPrayer,
  setQazaMadeUp,
  setRoutineTimes,
  settingsAt,
} from './faith-store'
import { cityByKey } from './prayers/prayer-cities'

let me: Person
beforeEach(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
})

/**
 * Throws with the whole answer as its message, so a write that fails stops the test there and not
 * at some later comparison.
 */
const valueIn = <T>(answer: Answer<T>): T => {
  if (answer.state !== 'ready') throw new Error(JSON.stringify(answer))
  return answer.value
}

/**
 * Without an Eid, thirty days are assumed: 8 February plus 30 is 10 March, so the routines'
 * stretch ends on 9 March.
 */
const year = { hijriYear: 1448, firstFastOn: '2027-02-08', eidOn: null }
const today = '2027-02-20'

test('marks stay on their dates when the first fast is corrected, and routines follow', async () => {
  valueIn(await saveRamadan(me.id, 1448, { firstFastOn: '2027-02-08' }, today))
  // Saving a Ramadan moves a stretch that exists but never starts one; only switching the times on
  // does.
  expect(valueIn(await loadRoutineTimes(me.id, year, today))).toBeNull()
  valueIn(await setRoutineTimes(me.id, year, true, today))
  // Whoever never says when Eid was isn't reminded at these times in spring.
  expect(valueIn(await loadRoutineTimes(me.id, year, today))).toMatchObject({ endsOn: '2027-03-09' })
  valueIn(await saveRamadan(me.id, 1448, { firstFastOn: '2027-02-09' }, today))
  // The old `year` still finds the moved stretch, because starts up to 30 days apart count as the
  // same Ramadan.
  expect(valueIn(await loadRoutineTimes(me.id, year, today))).toMatchObject({ endsOn: '2027-03-10' })
  valueIn(await saveRamadanDay(me.id, '2027-02-09', { fasting: 'fasted' }))
  // Only the given column is written, so the fast marked before stays, and 120 pages are cut to
  // 99.
  valueIn(await saveRamadanDay(me.id, '2027-02-09', { quranPages: 120 }))
  // 9 February to 10 March is 29 days, so this Eid is kept and the stretch now ends the day before
  // it.
  const moved = valueIn(await saveRamadan(me.id, 1448, { eidOn: '2027-03-10' }, today))
  expect(valueIn(await loadRamadanDays(me.id, '2027-02-01', '2027-03-30'))).toEqual([
    { onDate: '2027-02-09', fasting: 'fasted', taraweeh: false, quranPages: 99 },
  ])
  expect(valueIn(await loadRoutineTimes(me.id, moved, today))).toMatchObject({
    startsOn: '2027-02-09',
    endsOn: '2027-03-09',
  })
  // Switched off, they stay so when Eid comes.
  valueIn(await setRoutineTimes(me.id, moved, false, today))
  valueIn(await saveRamadan(me.id, 1448, { eidOn: '2027-03-11' }, today))
  // Ten days after the start is no full month, so 19 February counts as a chosen end and holds.
  expect(valueIn(await loadRoutineTimes(me.id, moved, today))).toMatchObject({ endsOn: '2027-02-19' })
  // This Eid would lie 31 days after the first fast. It is dropped, and the 11 March stored before
  // goes with it.
  const tooLong = valueIn(await saveRamadan(me.id, 1448, { eidOn: '2027-03-12' }, today))
  expect(tooLong.eidOn).toBeNull()
  expect(valueIn(await loadFaith(me.id)).years).toEqual([{ ...year, firstFastOn: '2027-02-09' }])
})

test('settings are stored one by one, and a city without the rules of its country', async () => {
  valueIn(await saveFaith(me.id, { prayerOn: true, remind: ['isha', 'fajr'] }))
  valueIn(await saveFaith(me.id, settingsAt(cityByKey('pk-karachi'))))
  valueIn(await saveFaith(me.id, { moonShift: -1 }))
  expect(valueIn(await loadFaith(me.id)).settings).toMatchObject({
    prayerOn: true,
    remind: ['isha', 'fajr'],
    cityKey: 'pk-karachi',
    cityLat: null,
    method: null,
    moonShift: -1,
    jumuahOn: true,
  })
  const home = { key: null, name: '', country: null, lat: 51.50741, lon: -0.12779, tz: null }
  valueIn(await saveFaith(me.id, settingsAt(home)))
  // Typed coordinates replace the city's key and are rounded to two decimals: 51.50741 becomes
  // 51.51.
  expect(valueIn(await loadFaith(me.id)).settings).toMatchObject({ cityKey: null, cityLat: 51.51, cityLon: -0.13 })
  expect((await saveFaith(me.id, settingsAt({ ...home, lat: 91 }))).state).toBe('failed')
  // What the phone keeps of a day tells of them as well.
  await keepCopy(me.id, `day:${today}`, ['Prayed Fajr'])
  // Switching prayers or Ramadan off also forgets the day copies, once the save has succeeded.
  valueIn(await saveFaith(me.id, { prayerOn: false }))
  expect(await readCopy(me.id, `day:${today}`)).toBeNull()
})

test('prayers and answers are marked, taken back, and deleted by kind', async () => {
  valueIn(await setPrayer(me.id, today, 'fajr', 'prayed'))
  valueIn(await setPrayer(me.id, today, 'fajr', 'not_today'))
  valueIn(await setPrayer(me.id, today, 'asr', 'prayed'))
  valueIn(await setPrayer(me.id, today, 'asr', null))
  expect(valueIn(await loadPrayers(me.id, today, today))).toEqual([{ date: today, prayer: 'fajr', state: 'not_today' }])
  const id = uuidv4()
  valueIn(await addQaza(me.id, { id, prayer: 'witr', owedOn: null }))
  // The same id again adds no second row, so a repeated press is harmless.
  valueIn(await addQaza(me.id, { id, prayer: 'witr', owedOn: null }))
  valueIn(await setQazaMadeUp(id, true))
  expect(valueIn(await loadQaza(me.id))).toMatchObject([{ id, prayer: 'witr', madeUpAt: expect.any(String) }])
  valueIn(await saveAnswer(me.id, { writtenOn: today, questionId: 3, body: ' Grandmother ' }, []))
  expect(valueIn(await loadAnswers(me.id, today, today))).toEqual([
    { writtenOn: today, questionId: 3, body: 'Grandmother' },
  ])
  valueIn(await deleteNotes(me.id, 'prayers'))
  expect([valueIn(await loadPrayers(me.id, today, today)), valueIn(await loadQaza(me.id))]).toEqual([[], []])
  expect(valueIn(await loadAnswers(me.id, today, today))).toHaveLength(1)
  const empty = { writtenOn: today, questionId: 3, body: '  ' }
  // A blank body means deletion, but only over the words that were seen: 'Gran' isn't what is
  // stored, so the answer stays.
  expect(await saveAnswer(me.id, empty, [{ questionId: 3, body: 'Gran' }])).toMatchObject({ why: 'newer' })
  valueIn(await saveAnswer(me.id, empty, [{ questionId: 3, body: 'Grandmother' }]))
  expect(valueIn(await loadAnswers(me.id, today, today))).toEqual([])
})
