import { readClock } from './read-clock'

test.each<[where: string, typed: string, time: [hour: number, minute: number] | null]>([
  ['Berlin', '23:30', [23, 30]],
  ['Berlin', '7.30', [7, 30]],
  ['Berlin', '7', [7, 0]],
  ['New York', '7:30 pm', [19, 30]],
  ['New York', '11:30PM', [23, 30]],
  ['New York', '7:30 p.m.', [19, 30]],
  ['New York', '7 a.m.', [7, 0]],
  ['New York', '12 am', [0, 0]],
  ['New York', '12:30 pm', [12, 30]],
  ['Cairo', '٢٣:٣٠', [23, 30]],
  ['Dhaka', '২৩:৩০', [23, 30]],
  ['Delhi', '७.३० pm', [19, 30]],
  ['Tokyo', '２３：３０', [23, 30]],
  ['Tokyo', '１１：３０　ｐｍ', [23, 30]],
  ['anywhere', '24:00', null],
  ['anywhere', '7:60', null],
  ['anywhere', '13 pm', null],
  ['anywhere', '0:30 am', null],
  ['anywhere', '7:3', null],
  ['anywhere', '11:30 p', null],
  ['anywhere', '', null],
])('in %s %s', (_, typed, time) => {
  const read = readClock(typed)
  expect(read && [read.hour, read.minute]).toEqual(time)
})
