import { useRef, useState } from 'react'
import { toast } from '@/ui/motion-kit'
import type { LetterDraft } from '../letter-drafts'
import { type DraftLetter, openDraftLetter } from './draft-letter'

/** The letter to somebody that is being written, and what opens one. */
export function useLetterWriting(uid: string) {
  const [letter, setLetter] = useState<DraftLetter | null>(null)
  const open = useRef<DraftLetter | null>(null)
  const show = (next: DraftLetter | null) => {
    open.current = next
    setLetter(next)
  }

  /** One that is open already is kept first, or stays where the phone can't keep it. */
  const write = async (start: Partial<LetterDraft> = {}) => {
    const before = open.current
    if (before && start.id === before.letter().id) return
    const left = before ? await before.close() : 'empty'
    if (!left) return
    if (left === 'kept') toast.show({ text: 'Kept in your drafts.' })
    show(await openDraftLetter(uid, start))
  }

  return {
    letter,
    write: (start?: Partial<LetterDraft>) => void write(start),
    /** A late answer closes only its own letter. */
    closed: (gone: DraftLetter) => open.current === gone && show(null),
  }
}
