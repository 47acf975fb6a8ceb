import { confirmAction } from '@/ui/states'

// No numbers: they would have to be asked for after the press, and others may join or pages be written before the answer.
const MEANS =
  'Everyone in this circle can then read all entries you keep private, however old, and those still to come. So can anyone who joins later.'

/** Before a circle may read what somebody keeps private, they hear what that means, and say yes. */
export const askToShare = (name: string, onYes: () => void) =>
  confirmAction(`Share your private entries with ${name}?`, MEANS, 'Share', onYes, false)
