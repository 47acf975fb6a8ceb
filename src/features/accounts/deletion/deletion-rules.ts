/** What somebody types to delete the account, and what the server wants to hear. */
export const DELETE_PHRASE = 'delete my account'

export const isPhrase = (typed: string) => typed.trim().toLowerCase() === DELETE_PHRASE

/** How far a deletion came that didn't finish. "unsure": nobody knows. */
export type Failure = 'reauth' | 'files' | 'account' | 'nothing' | 'unsure'

/** What the sheet says then. */
export const FAILURE_TEXT: Record<Failure, string> = {
  reauth: 'To keep your account safe, please sign in again first. You will come straight back here.',
  files:
    "Your journal and what you made are deleted, but removing your photos and your sign in didn't finish. Please try again to complete it.",
  account: "Everything you made is deleted, but removing your sign in didn't finish. Please try again to complete it.",
  nothing: "That didn't finish, so nothing was deleted and your account is still here. Please try again.",
  unsure:
    "We couldn't confirm whether that finished. Please try again: it will finish what is left, or tell you it is done.",
}

const STEPS: Record<string, Failure> = {
  reauth: 'reauth',
  files: 'files',
  account: 'account',
  rows: 'nothing',
  confirm: 'nothing',
  not_ready: 'nothing',
}

/** Reads the word with which the server refused. Without a sign-in, a second try shows that the first one had finished. */
export function outcomeOf(word: string | null, triedBefore: boolean): 'done' | Failure {
  if (word === 'not_signed_in' && triedBefore) return 'done'
  return (word !== null && Object.hasOwn(STEPS, word) && STEPS[word]) || 'unsure'
}
