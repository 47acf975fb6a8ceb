import type { NoticeTap } from '@/platform/notifications'
import type { OutboxSender } from './data/outbox'

/**
 * What a feature hands to the app, in its own `joins.ts`. The shell finds these files by their name. Load the code behind
 * a line when it is first called, so that the first screen waits for none of it.
 */
export type Joins = {
  /** Follow who is signed in: an empty id is nobody. */
  person?: (userId: string, before: string) => Promise<unknown>
  /** Send what waited on the phone for a connection, by the kind of write. */
  senders?: Record<string, OutboxSender>
  /** Lay reminders anew, when somebody is signed in and whenever the app comes to the front. */
  reminders?: (userId: string) => Promise<unknown>
  /** Lay anew what went because quiet mode was turned on or off. */
  afterQuiet?: (userId: string) => Promise<unknown>
  /** Take a tap on a notification's own button: true when no screen is to open. */
  noticeButtons?: (tap: NoticeTap) => Promise<boolean>
  /** Called when the person leaves the app. */
  leaving?: () => Promise<unknown>
}
