import { within } from '@/core/cut-text'
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { inTime } from '@/core/data/in-time'
import { readOwnRow } from '@/core/data/people'
import { plainCode } from '@/core/numbers'
import { shareText } from '@/platform/share'

export const CODE_MAX = 10
/** What stands between its parts doesn't count. */
const IN_PARTS = new RegExp(`^(?:[^\\s-][\\s-]*){0,${CODE_MAX}}`)

/** The code that a link holds, or null for none. */
export function cleanCode(value: string | undefined): string | null {
  const code = (value ?? '').toUpperCase().replace(/[^A-Z0-9]/g, '')
  return code.length >= 6 && code.length <= CODE_MAX ? code : null
}

/** What the field for a code keeps of what is typed or pasted into it: of a whole invitation, the code in the link at its end. */
export function typedCode(text: string): string {
  const code = /.*join\/([a-z0-9]+)/is.exec(text)?.[1] ?? plainCode(text).trimStart()
  return IN_PARTS.exec(code.toUpperCase())?.[0] ?? ''
}

export const inviteLink = (code: string): string => `wendlownative://join/${code}`

export function inviteMessage(sender: string | null, circleName: string, code: string): string {
  const from = sender?.trim()
  return `${from ? `${within(from)} invited you` : "You're invited"} to ${within(circleName)} on Wendlow: ${inviteLink(code)}`
}

/** The name under which somebody invites others; null where there is none or it can't be read. */
export async function inviterName(uid: string): Promise<string | null> {
  const { data } = await readOwnRow(uid, 'display_name, username')
  return data?.display_name || data?.username || null
}

/** A browser shares only what was pressed a moment ago. */
const SOON = { ms: 4000 }

type Invited = { id: string; name: string; joinCode: string }

/**
 * Offers the invitation to the phone's share sheet, with the code that holds by now: the one on the screen may have ended on another
 * phone. Closing the sheet is no failure.
 */
export async function shareInvite(uid: string, { id, name, joinCode }: Invited): Promise<void> {
  const [sender, now] = await Promise.all([
    inTime(inviterName(uid), SOON).catch(() => null),
    ask(inTime(backend.from('circles').select('join_code').eq('id', id).maybeSingle(), SOON)),
  ])
  const code = (now.state === 'ready' && now.value?.join_code) || joinCode
  if (code !== joinCode) changed('circles')
  await shareText(inviteMessage(sender, name, code)).catch(() => {})
}
