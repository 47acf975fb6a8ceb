import { useRef, useState } from 'react'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { loadPeople, type Person } from '@/core/data/people'
import { toast } from '@/ui/motion-kit'
import type { LetterDraft } from '../letter-drafts'
import { personName } from '../pen-friends/address-book'
import { type DraftLetter, openDraftLetter } from './draft-letter'

/** A letter to somebody mostly begins on a sheet that closes for it: two windows over each other would fight for the screen. */
const AFTER_SHEET_MS = 300

const loadPerson = async (id: string) => (await loadPeople([id]))?.get(id)

/** The letter to somebody that is being written, and what opens one. */
export function useLetterWriting(uid: string) {
  const [letter, setLetter] = useState<DraftLetter | null>(null)
  const open = useRef<DraftLetter | null>(null)
  const show = (next: DraftLetter | null) => {
    open.current = next
    setLetter(next)
  }

  const [inTurn] = useState(oneAtATime)

  /** Whether none is open any more: it was kept, or stays where the phone can't keep it. */
  const leave = async () => {
    const left = open.current ? await open.current.close() : 'empty'
    if (left === 'kept') toast.show({ text: 'Kept in your drafts.' })
    return left !== null
  }

  const write = async (start: Partial<LetterDraft>) => {
    const before = open.current
    const isSame = start.id ? start.id === before?.letter().id : Object.keys(start).length === 0
    if ((before && isSame) || !(await leave())) return
    const sheetGone = start.toId && !start.id && new Promise((done) => setTimeout(done, AFTER_SHEET_MS))
    const person = start.toId && !start.toName && loadPerson(start.toId)
    const next = await openDraftLetter(uid, start)
    await sheetGone
    show(next)
    if (person) void person.then((found) => found && name(next, found))
  }
  /** A link knows only whom a letter is for. It doesn't wait for the name: somebody could begin another letter meanwhile. */
  const name = (letter: DraftLetter, person: Person) => {
    const { toId, toName } = letter.letter()
    if (open.current === letter && toId === person.id && !toName) letter.change({ toName: personName(person) })
  }

  return {
    letter,
    write: (start: Partial<LetterDraft> = {}) => void inTurn(() => write(start)),
    /** Makes room for something else to write. Answers whether there is. */
    leave: () =>
      inTurn(async () => {
        const isLeft = await leave()
        if (isLeft) show(null)
        return isLeft
      }),
    /** A late answer closes only its own letter. */
    closed: (gone: DraftLetter) => open.current === gone && show(null),
  }
}
