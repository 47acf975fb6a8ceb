import { type Answer, type Call, Refusal } from '../http.ts'

// Stands in for the public exercise data: a few of its exercises in its form, and a drawing for the photos of each.

const ALL = '/exercise-data/dist/exercises.json'
const ONE = /^\/exercise-data\/exercises\/([\w-]+)(?:\.json|\/([01])\.jpg)$/

type Row = [id: string, name: string, primary: string, secondary: string, equipment: string | null, category?: string]

const ROWS: Row[] = [
  ['3_4_Sit-Up', '3/4 Sit-Up', 'abdominals', '', 'body only'],
  ['90_90_Hamstring', '90/90 Hamstring', 'hamstrings', 'calves', 'body only', 'stretching'],
  ['Ankle_Circles', 'Ankle Circles', 'calves', '', null, 'stretching'],
  ['Back_Flyes_-_With_Bands', 'Back Flyes - With Bands', 'shoulders', 'middle back,triceps', 'bands'],
  ['Barbell_Bench_Press_-_Medium_Grip', 'Barbell Bench Press - Medium Grip', 'chest', 'shoulders,triceps', 'barbell'],
  ['Hamstring-SMR', 'Hamstring-SMR', 'hamstrings', '', 'foam roll', 'stretching'],
  ['Plyo_Kettlebell_Pushups', 'Plyo Kettlebell Pushups', 'chest', 'shoulders,triceps', 'kettlebells', 'plyometrics'],
  ['Prone_Manual_Hamstring', 'Prone Manual Hamstring', 'hamstrings', '', 'other'],
  ['Pushups', 'Pushups', 'chest', 'shoulders,triceps', 'body only'],
  [
    'Pushups_Close_and_Wide_Hand_Positions',
    'Pushups (Close and Wide Hand Positions)',
    'chest',
    'shoulders,triceps',
    'body only',
  ],
  ['Tire_Flip', 'Tire Flip', 'quadriceps', 'glutes,hamstrings', 'other', 'strongman'],
  ['Zottman_Preacher_Curl', 'Zottman Preacher Curl', 'biceps', 'forearms', 'dumbbell'],
]

const STEPS = [
  'Take the position of the first picture, with your back straight.',
  'Move to the second one and breathe out - without haste.',
  'Come back slowly.',
]

const EXERCISES = ROWS.map(([id, name, primary, secondary, equipment, category = 'strength']) => ({
  id,
  name,
  force: null,
  level: 'beginner',
  mechanic: null,
  equipment,
  primaryMuscles: [primary],
  secondaryMuscles: secondary.split(',').filter(Boolean),
  instructions: STEPS,
  category,
  images: [`${id}/0.jpg`, `${id}/1.jpg`],
}))

export async function exerciseData({ path }: Call): Promise<Answer> {
  if (path === ALL) return { status: 200, body: EXERCISES }
  const [, id, picture] = ONE.exec(path) ?? []
  const headers = { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=86400' }
  if (id && picture) return { status: 200, headers, body: Buffer.from(drawn(id, Number(picture))) }
  const exercise = EXERCISES.find((candidate) => candidate.id === id)
  if (!exercise) throw new Refusal(404, { message: 'No such exercise' })
  return { status: 200, body: exercise }
}

/** Somebody seen from the side: head, neck, hip, knee, foot, elbow and hand, on a sheet of 120 by 90. */
type Pose = string
const UPRIGHT = '60,16 60,27 60,50 61,65 60,80'
const SEATED = '46,20 46,31 46,54 64,54'
const ON_BENCH = '30,52 40,54 64,54 77,57 78,80'
const BENT = '80,35 71,40 47,50 57,65 51,80'

/** The start and the end of a movement, and what it is called in the names. */
const MOVES: [words: RegExp, start: Pose, end: Pose][] = [
  [
    /push-?up|plank|bridge|climber|roller/i,
    '21,44 31,50 58,60 76,68 94,77 31,63 31,78',
    '21,61 31,66 58,70 76,74 94,78 41,63 31,78',
  ],
  [/bench_press|flyes|skull|incline_dumb|butterfly/i, `${ON_BENCH} 46,63 46,48`, `${ON_BENCH} 44,41 44,27`],
  [
    /pull-?ups|chin-|pulldown|hanging|dips/i,
    '58,25 60,34 60,56 62,69 55,79 60,20 60,6',
    '57,10 60,20 60,43 63,57 55,67 69,21 62,6',
  ],
  [/row|reverse|t-bar/i, `${BENT} 71,54 71,67`, `${BENT} 59,35 66,50`],
  [/leg_(ext|curl|press)|calf/i, `${SEATED} 64,76 51,43 56,52`, `${SEATED} 84,57 51,43 56,52`],
  [/squat|lunge|step|jump|thruster/i, `${UPRIGHT} 67,38 66,29`, '65,33 62,43 47,62 67,65 60,80 68,52 68,43'],
  [/deadlift|swing|clean|rack|hyper/i, '79,35 71,41 47,53 62,65 58,80 69,54 68,67', `${UPRIGHT} 62,39 62,51`],
  [
    /crunch|sit-up|bike|twist|bug|leg_raise|hamstring|lift|thrust/i,
    '23,70 33,74 60,75 73,58 85,78 27,62 22,68',
    '35,55 42,64 60,75 73,58 85,78 36,50 32,55',
  ],
  [/curl/i, `${UPRIGHT} 61,40 62,53`, `${UPRIGHT} 61,40 72,31`],
  [/press|extension/i, `${UPRIGHT} 69,38 69,27`, `${UPRIGHT} 66,16 65,4`],
  [/./, `${UPRIGHT} 61,40 62,53`, `${UPRIGHT} 73,31 86,28`],
]

function drawn(id: string, end: number): string {
  const [, ...poses] = MOVES.find(([words]) => words.test(id)) ?? ['', '', '']
  const [head, neck, hip, knee, foot, elbow, hand] = (poses[end] ?? '').split(' ')
  const at = (point = '0,0') => `cx="${point.split(',')[0]}" cy="${point.split(',')[1]}"`
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 90" width="480" height="360">
    <path d="M0 0h120v90H0z" fill="#efe6d6"/><path d="M0 82h120v8H0z" fill="#d9ccb4"/>
    <g fill="none" stroke="#2f4a3c" stroke-width="6" stroke-linecap="round" stroke-linejoin="round">
      <path d="M${neck} ${hip} ${knee} ${foot}"/><path d="M${neck} ${elbow} ${hand}" stroke="#4f7a62" stroke-width="5"/>
    </g>
    <circle ${at(head)} r="7" fill="#2f4a3c"/><circle ${at(hand)} r="5" fill="#e3741c"/></svg>`
}
