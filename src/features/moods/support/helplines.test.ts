import { helpFor, regionOf } from './helplines'

test.each([
  ['Asia/Karachi', 'en-US', 'Pakistan', ['Rozan Counseling Helpline', 'Find A Helpline'], 'tel:1122'],
  ['Europe/Dublin', 'en-IE', 'Ireland', ['Find A Helpline'], null],
  ['Europe/Berlin', 'en-US', 'United States', ['988 Suicide and Crisis Lifeline'], 'tel:911'],
  ['Europe/Berlin', 'de-DE', 'Wherever you are', ['Find A Helpline'], null],
  ['Asia/Taipei', 'zh-Hant-TW', 'Wherever you are', ['Find A Helpline'], null],
  ['', 'ur_PK', 'Pakistan', ['Rozan Counseling Helpline', 'Find A Helpline'], 'tel:1122'],
  ['Etc/UTC', 'en', 'Wherever you are', ['Find A Helpline'], null],
])('in %s with %s it is the help of %s', (zone, locale, place, names, emergencyUrl) => {
  const { region, lines, emergency } = helpFor(regionOf(zone, locale))
  expect([region, lines.map(({ name }) => name), emergency.url]).toEqual([place, names, emergencyUrl])
})
