import { useNavigation } from 'expo-router'
import { useEffect, useEffectEvent, useRef } from 'react'
import { cutText } from '@/core/cut-text'
import { isId } from '@/core/ids'
import { getDraft } from '../letter-drafts'
import { parseLetterToken } from '../letter-links'
import { MAX_SUBJECT_CHARS } from '../letter-rules'
import { loadDrafts } from '../letters-store'
import type { Write } from '../reader/write'
import { TABS, type Tab } from './mailbox-rules'

/** What a link to the letters may ask for. */
export type LettersLink = {
  tab?: string
  /** "1": an empty letter. */
  compose?: string
  /** "1": a letter to future oneself. */
  future?: string
  /** Somebody's id: a letter to them, with this subject. */
  to?: string
  subject?: string
  /** One of the drafts on this phone. */
  draft?: string
  /** A letter that goes by link. */
  letter?: string
}

export const asTab = (text: string | undefined): Tab | undefined => TABS.find((tab) => tab === text)

type Does = {
  uid: string
  /** Somebody writes already. */
  isWriting: boolean
  showTab: (tab: Tab) => void
  write: Write
  /** Null until the server is known to have letters to oneself. */
  writeToFuture: (() => void) | null
  /** Null until the person's own letters are there. */
  openLink: ((token: string) => unknown) | null
}

/** Does what the link asks for, each thing once while the screen is open. */
export function useLettersLink(link: LettersLink, { uid, isWriting, showTab, write, writeToFuture, openLink }: Does) {
  const { tab, compose, future, to, subject, draft, letter } = link
  const screen = useNavigation<{ setParams: (params: LettersLink) => void }>()
  const done = useRef(new Set<string>())
  const isNew = (key: string) => {
    if (done.current.has(key)) return false
    done.current.add(key)
    return true
  }

  const show = useEffectEvent((asked: string | undefined) => {
    const known = asTab(asked)
    if (known) showTab(known)
  })
  const act = useEffectEvent(async () => {
    if (!uid) return
    if (compose === '1' && isNew('compose')) write()
    // The server may say late that it has these: whoever has begun another letter by then goes on.
    if (future === '1' && writeToFuture && isNew('future') && !isWriting) writeToFuture()
    const token = parseLetterToken(letter)
    if (token && openLink) {
      // The address forgets it: one that didn't open yet can be tapped again, and no reload or "Back" opens it by itself.
      screen.setParams({ letter: undefined })
      openLink(token)
    }
    if (draft && isNew(`draft:${draft}`)) {
      // One whose letter has arrived is over.
      await loadDrafts(uid)
      const kept = await getDraft(uid, draft)
      if (kept) {
        showTab('drafts')
        write(kept)
      }
    }
    if (to && isId(to) && isNew(`to:${to}:${subject ?? ''}`) && to !== uid) {
      // Forgotten, too: a notification may ask for it again.
      screen.setParams({ to: undefined, subject: undefined })
      write({ toId: to, subject: cutText(subject ?? '', MAX_SUBJECT_CHARS) })
    }
  })

  useEffect(() => show(tab), [tab])
  const asked = [uid, compose, future, to, subject, draft, letter, writeToFuture !== null, openLink !== null].join(' ')
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is asked again whenever something of it is new
  useEffect(() => void act(), [asked])
}
