import {
  type Answers,
  chosenBefore,
  chosenHabits,
  type HandleCheck,
  habitRows,
  handleStatus,
  NO_ANSWERS,
  normalHandle,
  profileOf,
} from './onboarding-rules'

test.each([
  ['Night Owl 7', 'nightowl7'],
  ['Sara-K_9', 'sarak_9'],
  ['Émile', 'mile'],
  ['omar٩৯', 'omar99'],
  ['Ｙｕｋｉ９', 'yuki9'],
  ['a name of more than twenty letters', 'anameofmorethantwent'],
])('%s becomes the username %s', (typed, handle) => {
  expect(normalHandle(typed)).toBe(handle)
})

test.each([
  ['user_0a1b2c3d', 'noor', { name: '', handle: '' }],
  ['user_0a1b2c3', 'Noor', { name: 'Noor', handle: 'user_0a1b2c3' }],
  ['noor', '', { name: '', handle: 'noor' }],
])('of an account with username %s and name "%s"', (username, display_name, chosen) => {
  expect(chosenBefore({ username, display_name }, 'noor@example.com')).toEqual(chosen)
})

test.each<[string, HandleCheck | null, string]>([
  ['ab', { handle: 'ab', free: true }, 'idle'],
  ['mine', null, 'available'],
  ['other', null, 'checking'],
  ['other', { handle: 'othe', free: false }, 'checking'],
  ['other', { handle: 'other', free: null }, 'unsure'],
  ['other', { handle: 'other', free: true }, 'available'],
  ['other', { handle: 'other', free: false }, 'taken'],
])('the username %s after %j is %s', (handle, last, status) => {
  expect(handleStatus(handle, 'mine', last)).toBe(status)
})

const answers: Answers = { ...NO_ANSWERS, name: ' Night Owl ', handle: 'owl', journeys: ['business', 'fitness'] }

test.each([
  ['a new photo', { photo: 'p', mark: null }, { marks: true, hadPhoto: false }, { avatar_url: 'p', avatar_mark: null }],
  [
    'a mark for the old photo',
    { mark: 'moon' },
    { marks: true, hadPhoto: true },
    { avatar_url: null, avatar_mark: 'moon' },
  ],
  ['the letter', {}, { marks: true, hadPhoto: false }, { avatar_mark: null }],
  ['a server without marks', {}, { marks: false, hadPhoto: true }, {}],
])('the picture is saved for %s', (_, picture, known, saved) => {
  expect(profileOf({ ...answers, ...picture }, known)).toEqual({
    display_name: 'Night Owl',
    username: 'owl',
    journey_types: ['business', 'fitness'],
    is_private: true,
    match_opt_in: false,
    ...saved,
  })
})

test('first habits come in the order ticked, without those whose journey was taken back', () => {
  const keys = chosenHabits({ ...answers, habits: ['fitness', 'journaling', 'business'] })
  expect(habitRows('me', keys, (key) => key)).toMatchObject([
    { name: 'fitness', icon: 'Dumbbell', frequency: 'daily', custom_days: [], sort_order: 0 },
    { name: 'business', icon: 'Target', frequency: 'custom_days', custom_days: [1, 2, 3, 4, 5], sort_order: 1 },
  ])
})
