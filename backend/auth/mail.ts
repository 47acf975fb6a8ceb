import type { Answer, Call } from '../http.ts'
import type { CodeKind } from './codes.ts'
import { escapeHtml, page } from './pages.ts'

type Mail = { to: string; subject: string; text: string; code?: string; link?: string; at: string }

// Newest first. Mails carry codes in the clear, so they are kept nowhere but here, for as long as the process lives.
const mails: Mail[] = []
const KEPT = 500

/** A mail to be sent once the transaction that made its code or link has ended. */
export type Outgoing = { to: string; kind: CodeKind | 'email_left' | 'password'; key: string }

const WORDS: Record<Outgoing['kind'], { subject: string; text: string }> = {
  email: { subject: 'Your sign-in code', text: 'Enter this code in Wendlow to sign in:' },
  signup: {
    subject: 'Confirm your email',
    text: 'Welcome to Wendlow. Enter this code in the app to confirm your email:',
  },
  password: { subject: 'Confirm your email', text: 'Welcome to Wendlow. Open this page to confirm your email:' },
  recovery: { subject: 'Your recovery code', text: 'Enter this code in Wendlow to get back into your account:' },
  email_change: {
    subject: 'Confirm your new email',
    text: 'Enter this code in Wendlow to use this address from now on:',
  },
  email_left: {
    subject: 'Somebody wants to change your email',
    text: 'A phone that is signed in to your account wants to use another address. Enter this code in Wendlow only if that was you:',
  },
}

/** Nothing is sent: a mail is printed here and can be read under /mail. It brings a code, for a password a link. */
export function sendMail({ to, kind, key }: Outgoing) {
  const { subject, text } = WORDS[kind]
  const whole = `${text}\n\n${key}\n\nIt works once, within the next hour. If you didn't ask for it, you can ignore this.`
  const mail = { to, subject, text: whole, at: new Date().toISOString() }
  mails.unshift(kind === 'password' ? { ...mail, link: key } : { ...mail, code: key })
  mails.length = Math.min(mails.length, KEPT)
  if (process.env.NODE_ENV !== 'test') console.log(`mail to ${to}: ${subject}: ${key}`)
}

/** The mail's text, with its link to be pressed. */
const bodyOf = ({ text, link }: Mail) => (link ? text.replace(link, `<a href="${link}">${link}</a>`) : text)

export async function mailPage(): Promise<Answer> {
  const list = mails.map(
    (mail) =>
      `<article><b>${mail.subject}</b><small>to ${escapeHtml(mail.to)}, ${mail.at.slice(11, 19)} UTC</small>\n${bodyOf(mail)}</article>`,
  )
  const none = '<p>No mail yet. Ask for a sign-in code in the app, and it will be here.</p>'
  return page('Mail', `<h1>Mail</h1><p>What this backend would have sent, newest first.</p>${list.join('') || none}`)
}

export async function mailsTo(call: Call): Promise<Answer> {
  const address = decodeURIComponent(call.path.slice('/mail/'.length)).toLowerCase()
  const own = mails.filter((mail) => mail.to === address).map(({ to, ...mail }) => mail)
  return { status: 200, headers: { 'cache-control': 'no-store' }, body: own }
}
