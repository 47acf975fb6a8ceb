import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import type { Database } from '@/core/data/schema.gen'

type Rows<Name extends keyof Database['public']['Functions']> = Database['public']['Functions'][Name]['Returns']

/** Something that was reported for a child's sake, and waits. */
export type ChildCase = (Rows<'admin_child_safety_items'> & unknown[])[number]

export type KeptRecord = Omit<(Rows<'admin_child_safety_holds'> & unknown[])[number], 'author' | 'reports'> & {
  author: { display_name?: string; username?: string; email?: string; joined?: string } | null
  reports: { id: string; reason: string; created_at: string; reporter: string | null; details: string | null }[]
}

export const loadCases = (): Promise<Answer<ChildCase[]>> => ask(backend.rpc('admin_child_safety_items'))

export const loadKept = async (): Promise<Answer<KeptRecord[]>> =>
  mapAnswer(await ask(backend.rpc('admin_child_safety_holds')), (rows) => rows as never as KeptRecord[])

type Case = Pick<ChildCase, 'target_type' | 'target_id'>

/** Takes it from everybody at once. */
export const hideCase = ({ target_type, target_id }: Case) =>
  surely(`case ${target_id}`, () => ask(backend.rpc('admin_child_safety_hide', { _type: target_type, _id: target_id })))

/** Keeps everything for a year, and closes its author's way to others. */
export const preserveCase = ({ target_type, target_id }: Case, reason: string) =>
  surely(`case ${target_id}`, () =>
    ask(backend.rpc('admin_child_safety_preserve', { _type: target_type, _id: target_id, _reason: reason })),
  )

/** Notes the number that the tipline gave. */
export const noteReport = (id: string, number: string) =>
  surely(`kept record ${id}`, () => ask(backend.rpc('admin_child_safety_filed', { _hold: id, _report: number.trim() })))

/** What can be hidden from here. */
export const HIDEABLE = [
  'thought',
  'comment',
  'thought_comment',
  'circle_message',
  'message',
  'entry',
  'community_post',
  'community_reply',
  'walkie_note',
  'dm_walkie_note',
  'poll',
  'letter',
  'board_item',
  'team_comment',
  'team_note',
]
/** And can't be put back. */
export const HIDE_IS_FINAL = ['walkie_note', 'dm_walkie_note', 'poll', 'letter']

export const TIPLINE_STEPS = [
  "Hide it at once. Don't download, copy, forward or screenshot it, even to report it.",
  'Preserve and ban. Wendlow keeps the words, the files, the account and the reports for one year.',
  'If a child is in danger right now, call the emergency number where the child is, if you know it.',
  "Open the CyberTipline below and file a report. Use Wendlow's registered account once there is one.",
  'Copy in what the form asks for from the kept record: the username, account id, email and join date, the time, and what was said or shown.',
  'Leave the people who reported it out, unless the form or the police ask.',
  'Write the CyberTipline report number on the kept record here.',
  "Don't contact or warn the account. Ask the lawyer whether a report is also needed where Wendlow is based.",
]
