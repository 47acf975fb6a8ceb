import { showDialog } from './dialog'
import type { Channel, LaidNotice, NoticeButton, NoticeContent, NoticeRequest, NoticeTap } from './notifications'
import { store } from './store'

export type {
  Channel,
  LaidNotice,
  NoticeButton,
  NoticeContent,
  NoticeRequest,
  NoticeTap,
  NoticeTrigger,
} from './notifications'

/**
 * The browser's twin of the phone's notifications: each stands in the key-value store until its time, shows as a banner
 * while the page is seen, and can be read and tapped like one on a phone.
 */
const PREFIX = 'wendlow.browser.notice:'
const PERMISSION = 'wendlow.browser.notices'
const SHOWN_MS = 8000
/** As many as have room below one another. The next comes when one has gone. */
const MOST = 5
/** What was only for the time away has been taken back by then. */
const BACK_MS = 500

export const TAP_ACTION = 'tap'

type Kept = { identifier: string; content: NoticeContent; at: number; every?: number; channelId?: string }

const listeners = new Set<(tap: NoticeTap) => void>()
/** A tap that opened the app waits for whoever listens first, as on a phone. */
let first: NoticeTap | null = null
const buttons = new Map<string, NoticeButton[]>()
const shown = new Map<string, HTMLElement>()
let timer: ReturnType<typeof setTimeout> | undefined
let wakesAt = Number.POSITIVE_INFINITY

export async function noticePermission(): Promise<{ granted: boolean; canAsk: boolean }> {
  const answer = await store.get(PERMISSION).catch(() => null)
  return { granted: answer === 'granted', canAsk: answer === null }
}

export async function askNoticePermission(): Promise<boolean> {
  const { granted, canAsk } = await noticePermission()
  if (!canAsk) return granted
  return new Promise((resolve) => {
    const answer = (given: boolean) => () => {
      store.set(PERMISSION, given ? 'granted' : 'denied').then(
        () => resolve(given),
        () => resolve(false),
      )
    }
    showDialog({
      title: 'Allow Wendlow to send you notifications?',
      buttons: [
        { text: "Don't allow", style: 'cancel', onPress: answer(false) },
        { text: 'Allow', onPress: answer(true) },
      ],
    })
  })
}

export async function layNotice({ identifier, content, trigger }: NoticeRequest): Promise<string> {
  const id = identifier ?? `${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`
  const kept: Kept = { identifier: id, content, at: Date.now(), channelId: trigger?.channelId }
  if (trigger && 'date' in trigger) kept.at = trigger.date.getTime()
  if (trigger && 'seconds' in trigger) {
    kept.at += trigger.seconds * 1000
    if (trigger.repeats) kept.every = trigger.seconds * 1000
  }
  if (kept.at <= Date.now() && hasRoom(id)) show(kept)
  else {
    await store.set(PREFIX + id, JSON.stringify(kept))
    // Later ones are found when the page looks next: hundreds may be laid at once.
    if (kept.at < wakesAt) await arm()
  }
  return id
}

async function kept(): Promise<Kept[]> {
  const texts = await Promise.all((await store.keys(PREFIX)).map((key) => store.get(key)))
  return texts.flatMap((text) => (text ? [JSON.parse(text) as Kept] : []))
}

export async function laidNotices(): Promise<LaidNotice[]> {
  return (await kept()).map(({ identifier, content, at, every, channelId }) => ({
    identifier,
    content,
    trigger: every ? { seconds: every / 1000, repeats: true, channelId } : { date: new Date(at), channelId },
  }))
}

export const cancelNotice = (identifier: string): Promise<void> => store.remove(PREFIX + identifier)

export async function cancelAllNotices(): Promise<void> {
  for (const identifier of shown.keys()) void dismissNotice(identifier)
  await store.remove(...(await store.keys(PREFIX)))
}

export const dismissNotice = async (identifier: string): Promise<void> => {
  shown.get(identifier)?.remove()
  if (shown.delete(identifier)) wait(BACK_MS)
}

/** Channels are Android's; a browser has one way to show a notice. */
export const setChannel = async (_id: string, _channel: Channel): Promise<void> => {}

export const setNoticeButtons = async (category: string, given: NoticeButton[]): Promise<void> => {
  buttons.set(category, given)
}

export const showNoticesWhileOpen = () => void arm()

export function onNoticeTap(listener: (tap: NoticeTap) => void): () => void {
  listeners.add(listener)
  if (first) listener(first)
  first = null
  return () => void listeners.delete(listener)
}

/** Whether somebody would see another one just now. */
const hasRoom = (identifier: string) =>
  typeof document === 'undefined' || (!document.hidden && (shown.has(identifier) || shown.size < MOST))

function wait(ms: number) {
  clearTimeout(timer)
  timer = setTimeout(() => void arm().catch(() => {}), ms)
}

// What came due in a tab that nobody saw is told when they come back.
globalThis.document?.addEventListener('visibilitychange', () => !document.hidden && wait(BACK_MS))

/** Shows what is due and sleeps until the next one. */
async function arm(): Promise<void> {
  if (typeof document === 'undefined') return
  clearTimeout(timer)
  const now = Date.now()
  let next = now + 60_000
  for (const notice of await kept()) {
    if (notice.at <= now && hasRoom(notice.identifier)) {
      show(notice)
      if (notice.every) {
        notice.at = now + notice.every
        await store.set(PREFIX + notice.identifier, JSON.stringify(notice))
      } else await store.remove(PREFIX + notice.identifier)
    }
    if (notice.at > now) next = Math.min(next, notice.at)
  }
  wakesAt = next
  wait(next - now)
}

const STACK = `position:fixed;z-index:2147483000;top:12px;left:12px;right:12px;max-width:420px;margin:0 auto;
  display:grid;gap:8px;pointer-events:none`
const BANNER = `pointer-events:auto;padding:12px 16px;border-radius:18px;cursor:pointer;overflow-wrap:anywhere;
  font:400 .875rem/1.43 BricolageGrotesque_400Regular,system-ui,sans-serif;
  color:light-dark(#1D2A23,#F2EDE3);background:light-dark(#FFFFFF,#2B2925);box-shadow:0 8px 28px rgba(0,0,0,.24)`
const BUTTON = `margin:8px 12px 0 0;min-height:36px;border:0;padding:0;background:none;cursor:pointer;
  font:600 .875rem BricolageGrotesque_600SemiBold,system-ui,sans-serif;color:light-dark(#9A4A0C,#F5B57A)`

let stack: HTMLElement | undefined

function show({ identifier, content }: Kept) {
  if (typeof document === 'undefined') return
  if (!stack) {
    stack = document.createElement('div')
    stack.style.cssText = STACK
    document.body.append(stack)
  }
  const earlier = shown.get(identifier)
  const banner = document.createElement('div')
  banner.setAttribute('role', 'alert')
  banner.style.cssText = BANNER
  const title = Object.assign(document.createElement('div'), { textContent: content.title })
  title.style.fontFamily = 'BricolageGrotesque_700Bold, system-ui, sans-serif'
  banner.append(title, Object.assign(document.createElement('div'), { textContent: content.body }))
  const answer = (action: string) => (event: Event) => {
    event.stopPropagation()
    void dismissNotice(identifier)
    const tap = { identifier, action, content }
    if (listeners.size === 0) first = tap
    for (const listener of listeners) listener(tap)
  }
  banner.onclick = answer(TAP_ACTION)
  for (const { identifier: action, title: text } of buttons.get(content.categoryIdentifier ?? '') ?? []) {
    const button = Object.assign(document.createElement('button'), { textContent: text, onclick: answer(action) })
    button.style.cssText = BUTTON
    banner.append(button)
  }
  if (earlier) earlier.replaceWith(banner)
  else stack.append(banner)
  shown.set(identifier, banner)
  if (!content.sticky) setTimeout(() => shown.get(identifier) === banner && void dismissNotice(identifier), SHOWN_MS)
}
