// "@username" in the chats of circles.

import { plainLetters } from '@/core/find-words'
export type Piece = { text: string; mention?: string }
export type Mentionable = { id: string; displayName: string; username: string | null }

/** What stands before the "@" is caught too: a letter there makes it an address, not a mention. */
const MENTION = /(^|[^a-z0-9_])@([a-z0-9_]{3,30})/gi

export const mentionedUsernames = (text: string | null | undefined): string[] => [
  ...new Set([...(text ?? '').matchAll(MENTION)].map(([, , name = '']) => name.toLowerCase())),
]

export const mentionsUser = (text: string | null | undefined, username: string | null | undefined): boolean =>
  !!username && mentionedUsernames(text).includes(username.toLowerCase())

/** Cuts a message where it names somebody who is `known`, in lower case. */
export function splitMentions(text: string, known: ReadonlySet<string>): Piece[] {
  const pieces: Piece[] = []
  let from = 0
  for (const { index, 1: before = '', 2: name = '' } of text.matchAll(MENTION)) {
    const mention = name.toLowerCase()
    if (!known.has(mention)) continue
    const at = index + before.length
    if (at > from) pieces.push({ text: text.slice(from, at) })
    from = at + 1 + name.length
    pieces.push({ text: text.slice(at, from), mention })
  }
  if (from < text.length || pieces.length === 0) pieces.push({ text: text.slice(from) })
  return pieces
}

/** The mention that is being typed before the caret. */
export function activeMention(text: string, caret: number): { start: number; query: string } | null {
  const found = /(?:^|\s)@([\p{L}\p{M}\d_]{0,30})$/u.exec(text.slice(0, Math.max(0, caret)))
  const query = found?.[1]
  return query === undefined
    ? null
    : { start: Math.min(caret, text.length) - query.length - 1, query: query.toLowerCase() }
}

/** Puts a name in place of what was typed of it, with the caret after it. */
export function applyMention(text: string, start: number, end: number, username: string) {
  const rest = text.slice(Math.max(start, end)).replace(/^[\p{L}\p{M}\d_]+/u, '')
  const before = `${text.slice(0, start)}@${username} `
  return { text: before + rest.trimStart(), caret: before.length }
}

/** Who may be meant, best first. */
export function matchMembers<M extends Mentionable>(members: readonly M[], query: string, uid: string, max = 6): M[] {
  const typed = plainLetters(query)
  const scoreOf = ({ username, displayName }: M): number => {
    const names = [username ?? '', displayName].map(plainLetters)
    if (typed === '') return 1
    if (names.some((name) => name.startsWith(typed))) return 3
    if (names[1]?.split(/\s+/).some((word) => word.startsWith(typed))) return 2
    return names.some((name) => name.includes(typed)) ? 1 : 0
  }
  return members
    .filter(({ id, username }) => id !== uid && username)
    .map((member) => ({ member, score: scoreOf(member) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score || a.member.displayName.localeCompare(b.member.displayName))
    .slice(0, max)
    .map(({ member }) => member)
}
