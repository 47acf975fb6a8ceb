import type { BrowserContext, Page } from 'playwright-core'
import type { Person } from '../backend/testing.ts'

/** A phone with the app on it, and whoever holds it. */
export type Stage = {
  page: Page
  context: BrowserContext
  /** Signed in already, with an account of their own. In a journey that begins signed out, nobody. */
  person: Person
  /** Opens a path of the app. */
  open: (path: string) => Promise<void>
  /** Until this text can be seen. */
  see: (text: string | RegExp) => Promise<void>
  /** Presses what bears this name: a button, a link, a tab, or else a text. */
  press: (name: string | RegExp) => Promise<void>
  /** Writes into the field of this label or placeholder. */
  write: (field: string | RegExp, text: string) => Promise<void>
  /** Puts something into the phone's store, such as what other apps have measured. The app must be opened anew. */
  keep: (entries: Record<string, string>) => Promise<void>
  /** The next mail to an address. */
  mail: (address: string) => Promise<Mail>
  /** Without a connection the app itself stays, as on a phone. */
  offline: () => Promise<void>
  online: () => Promise<void>
  /** What is sent there next arrives, but its answer never comes. */
  loseAnswer: (path: RegExp) => Promise<void>
  /** Somebody else on a phone of their own. */
  another: (name: string) => Promise<Stage>
}

export type Mail = { subject: string; text: string; code: string; link: string }

export type Journey = {
  name: string
  signedOut: boolean
  moving?: boolean
  laptop?: boolean
  play: (stage: Stage) => Promise<void>
}

/** Every journey of the files that have been read. */
export const journeys: Journey[] = []

/** What a person does, from end to end. They are new here, and signed in. */
export function journey(name: string, play: Journey['play']): void {
  journeys.push({ name, signedOut: false, play })
}

/**
 * One on a phone where things glide, fold and fly. All others ask for less motion, as a person can: they are done a quarter
 * sooner.
 */
export function movingJourney(name: string, play: Journey['play']): void {
  journeys.push({ name, signedOut: false, moving: true, play })
}

/** One in the browser of a laptop, with a mouse and a keyboard. */
export function laptopJourney(name: string, play: Journey['play']): void {
  journeys.push({ name, signedOut: false, laptop: true, play })
}

/** A journey that begins at the sign-in screen. */
export function visitorJourney(name: string, play: Journey['play']): void {
  journeys.push({ name, signedOut: true, play })
}
