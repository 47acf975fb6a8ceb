/** Something on a person's shelf, or wished for. */
export type SkinProduct = {
  /** Made on the phone. */
  id: string
  name: string
  brand: string | null
  category: string
  actives: string[]
  openedOn: string | null
  /** For how many months after opening it is good. */
  paoMonths: number | null
  /** The printed date. */
  expiresOn: string | null
  /** The first day of a test spot, and what came of it. */
  patchStartedOn: string | null
  patchStatus: TestSpotStatus | null
  note: string | null
  /** On the To try list: not there yet. */
  toTry: boolean
  ingredients: string | null
  photoPath: string | null
  /** Set once it is finished. */
  archivedAt: string | null
}

export type TestSpotStatus = 'watching' | 'fine' | 'reacted'

export type SkinAvoidWord = { id: string; word: string; note: string | null }

/** How the skin felt on a day. */
export type SkinCheckin = {
  id: string
  localDate: string
  /** 1 to 5. */
  feel: number
  tags: string[]
  factors: string[]
  note: string | null
}

export type SkinPhoto = {
  id: string
  /** The day on which it was taken. */
  localDate: string
  path: string
  /** A copy for lists. */
  smallPath: string | null
  area: string
  note: string | null
  createdAt: string
}
