type Props = {
  planId: string
  /** The ready program that the plan was made from. */
  templateId: string | null
  planTitle: string
  /** How many of the plan's days have come; null before the first. */
  day: number | null
}

/** For a program's members: a letter from the app for each of its weeks. */
export function ProgramLetters(_: Props) {
  return null
}
