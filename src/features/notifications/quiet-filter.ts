import { type Channel, type NoticeRequest, setChannel } from '@/platform/notifications'
import { store } from '@/platform/store'

/**
 * The last thing every notification passes before it is laid: in quiet mode it says nothing of its own. It stands below
 * both the nudges and the switch that turns the mode on.
 */
const QUIET_KEY = 'wendlow:quiet:on'

export const QUIET_TITLE = 'Wendlow'
export const QUIET_BODY = 'Something new'

const CHANNELS: Record<string, Channel> = {
  quiet: {
    name: 'Messages, private',
    description: 'Wendlow notifications with their words hidden.',
    importance: 'default',
    isPrivate: true,
  },
  'calls-quiet': {
    name: 'Quiet calls',
    description: 'Calls ring as usual, with who is calling hidden.',
    importance: 'high',
    isPrivate: true,
  },
  'news-quiet': {
    name: 'Quiet updates',
    description: 'Announcements from Wendlow with their words hidden.',
    importance: 'low',
    isPrivate: true,
    silent: true,
  },
}

let quiet: boolean | undefined
let channels: Promise<boolean> | undefined

export async function isQuiet(): Promise<boolean> {
  if (quiet === undefined) {
    const stored = await store.get(QUIET_KEY).catch(() => null)
    // A switch turned meanwhile is newer than what was read.
    quiet ??= stored === '1'
  }
  return quiet
}

/** Keeps the choice on this phone; rejects when it can't be kept. */
export async function keepQuiet(on: boolean): Promise<void> {
  await store.set(QUIET_KEY, on ? '1' : '0')
  quiet = on
}

/** Makes the private channels once a run; a failure is tried again by the next call. */
export function ensureQuietChannels(): Promise<boolean> {
  channels ??= Promise.all(Object.entries(CHANNELS).map(([id, channel]) => setChannel(id, channel))).then(
    () => true,
    () => {
      channels = undefined
      return false
    },
  )
  return channels
}

export async function quietRequest(request: NoticeRequest): Promise<NoticeRequest> {
  if (!(await isQuiet())) return request
  const { trigger } = request
  const moves = trigger !== null && (trigger.channelId ?? 'default') === 'default' && (await ensureQuietChannels())
  return {
    ...request,
    content: { ...request.content, title: QUIET_TITLE, body: QUIET_BODY, subtitle: undefined },
    trigger: moves ? { ...trigger, channelId: 'quiet' } : trigger,
  }
}
