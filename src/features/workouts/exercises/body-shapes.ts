import type { Muscle } from './words'

/** The drawing's own measures; x = 60 is the middle of the body. */
export const WIDE = 120
export const HIGH = 240

/** A muscle's place on the body. Most have a twin on the other side. */
export type Region = { muscle: Muscle; path: string; twin: boolean }

const twins = (muscle: Muscle, path: string): Region => ({ muscle, path, twin: true })
const middle = (muscle: Muscle, path: string): Region => ({ muscle, path, twin: false })

export const HEAD = 'M49.5 17a10.5 13 0 1 0 21 0a10.5 13 0 1 0 -21 0Z'

/** One side of the body, open along its middle, where the other side begins. */
export const SIDE = `M61 26L55 26C55 33 50 35 42 36C32 37 26 43 25 53C24 64 22 72 21 84C20 96 18 104 18 118
  C17 126 17 135 21 136C25 136 26 128 27 120C31 108 34 98 35 84C36 77 38 72 39 66C41 76 43 82 42 92C41 102 38 112 38 126
  C38 142 41 154 42 168C40 182 42 202 46 219C46 225 42 229 43 232C45 235 53 235 54 231C54 226 53 223 53 219
  C57 203 57 184 55 169C57 156 59 144 60 130L61 130`

const UPPER_ARM = 'M28 57C32 57 35 55 37 53C38 62 35 73 33 79C30 81 27 80 25 78C25 70 26 63 28 57Z'
const SHOULDERS = twins('shoulders', 'M41 38C32 38 27 44 27 54C31 55 35 53 37 49C38 45 39 41 41 38Z')
const CALVES = twins('calves', 'M44 174C41 184 43 197 47 207C52 205 55 188 53 174C50 171 47 171 44 174Z')

export const FRONT: Region[] = [
  twins('chest', 'M43 39C48 38 54 39 59 40L59 56C54 61 45 60 41 55C39 50 40 43 43 39Z'),
  SHOULDERS,
  twins('biceps', UPPER_ARM),
  twins('forearms', 'M24 83C27 85 31 85 33 83C33 95 29 106 26 116C24 117 21 117 20 116C20 104 22 94 24 83Z'),
  middle('abdominals', 'M50 62C56 64 64 64 70 62C72 76 71 92 66 106C63 109 57 109 54 106C49 92 48 76 50 62Z'),
  twins('quadriceps', 'M42 116C46 116 53 122 57 130C57 142 55 154 53 163C50 166 46 166 44 163C41 148 39 130 42 116Z'),
  CALVES,
]

export const BACK: Region[] = [
  middle('traps', 'M56 30C58 29 62 29 64 30C65 35 70 37 77 38C71 42 65 48 60 56C55 48 49 42 43 38C50 37 55 35 56 30Z'),
  SHOULDERS,
  twins('lats', 'M40 52C44 50 48 51 51 54L54 84C51 88 47 88 44 86C44 74 39 64 40 52Z'),
  middle(
    'middle back',
    'M53 50C56 54 58 58 60 61C62 58 64 54 67 50C68 60 66 74 64 82C62 84 58 84 56 82C54 74 52 60 53 50Z',
  ),
  twins('triceps', UPPER_ARM),
  middle('lower back', 'M53 87C57 88 63 88 67 87C69 91 70 95 69 99C64 103 56 103 51 99C50 95 51 91 53 87Z'),
  twins('glutes', 'M43 103C48 101 55 103 59 107L59 122C55 128 45 128 40 122C39 115 40 108 43 103Z'),
  twins('hamstrings', 'M41 129C46 131 53 131 58 129C58 142 56 154 53 164C50 166 46 166 44 164C41 152 40 140 41 129Z'),
  CALVES,
]
