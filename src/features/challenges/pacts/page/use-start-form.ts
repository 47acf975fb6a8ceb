import { useDraft } from '@/core/data/use-draft'

type Words = { title: string; action: string; username: string; chat: string | null }

/** A new pact while it is written: its words stay on the phone. It is with a username or with whom one has a chat. */
export function useStartForm(uid: string, isOpen: boolean) {
  const key = `wendlow:pact-draft:${uid}`
  const draft = useDraft<Words>(key, { title: '', action: '', username: '', chat: null }, 'mutual_streaks', isOpen)
  return {
    ...draft.value,
    key,
    write: (part: Partial<Words>) => {
      draft.change(part.username?.trim() ? { ...part, chat: null } : part)
    },
    pick: (chat: string | null) => {
      draft.change({ chat, username: '' })
    },
    /** Sends it under the id of the pact that it will be. */
    send: draft.save,
  }
}

export type StartForm = ReturnType<typeof useStartForm>

/** What the two words of a pact still need. */
export const needsAction = ({ action }: StartForm) =>
  action.trim().length < 2 ? 'Say what you are both doing each day.' : null
export const needsTitle = ({ title }: StartForm) => (title.trim().length < 2 ? 'Give it a name.' : null)
