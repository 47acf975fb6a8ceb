import {
  AndroidImportance,
  AndroidNotificationVisibility,
  addNotificationResponseReceivedListener,
  cancelAllScheduledNotificationsAsync,
  cancelScheduledNotificationAsync,
  clearLastNotificationResponse,
  DEFAULT_ACTION_IDENTIFIER,
  dismissAllNotificationsAsync,
  dismissNotificationAsync,
  getAllScheduledNotificationsAsync,
  getLastNotificationResponse,
  getPermissionsAsync,
  type NotificationResponse,
  type NotificationTriggerInput,
  requestPermissionsAsync,
  SchedulableTriggerInputTypes,
  scheduleNotificationAsync,
  setNotificationCategoryAsync,
  setNotificationChannelAsync,
  setNotificationHandler,
} from 'expo-notifications'

export type NoticeContent = {
  title: string
  body: string
  subtitle?: string
  data?: Record<string, unknown>
  /** The category whose buttons it carries. */
  categoryIdentifier?: string
  /** Stays until the app takes it away. */
  sticky?: boolean
  sound?: boolean
}

/** At once, at an instant, or after a while; `channelId` names the Android channel. */
export type NoticeTrigger =
  | { channelId?: string }
  | { date: Date; channelId?: string }
  | { seconds: number; repeats?: boolean; channelId?: string }

export type NoticeRequest = { identifier?: string; content: NoticeContent; trigger: NoticeTrigger | null }
export type LaidNotice = { identifier: string; content: NoticeContent; trigger: NoticeTrigger | null }

/** A tap on a notification, or on one of its buttons. */
export type NoticeTap = { identifier: string; action: string; content: NoticeContent }

export type Channel = {
  name: string
  description?: string
  importance: 'low' | 'default' | 'high'
  isPrivate?: boolean
  silent?: boolean
}

/** The action of a tap on the notification itself. */
export const TAP_ACTION = DEFAULT_ACTION_IDENTIFIER

const IMPORTANCE = { low: AndroidImportance.LOW, default: AndroidImportance.DEFAULT, high: AndroidImportance.HIGH }

export async function noticePermission(): Promise<{ granted: boolean; canAsk: boolean }> {
  const { granted, canAskAgain } = await getPermissionsAsync()
  return { granted, canAsk: canAskAgain }
}

export const askNoticePermission = async (): Promise<boolean> => (await requestPermissionsAsync()).granted

/** Lays a notification and answers its identifier. Everything that lays one passes the quiet-mode filter first. */
export const layNotice = ({ identifier, content, trigger }: NoticeRequest): Promise<string> =>
  scheduleNotificationAsync({ identifier, content, trigger: platformTrigger(trigger) })

function platformTrigger(trigger: NoticeTrigger | null): NotificationTriggerInput {
  // Without a name the phone would make a channel of its own, and a loud one.
  const channelId = trigger?.channelId ?? 'default'
  if (trigger === null) return { channelId }
  if ('date' in trigger) return { type: SchedulableTriggerInputTypes.DATE, date: trigger.date, channelId }
  if ('seconds' in trigger) {
    const { seconds, repeats } = trigger
    return { type: SchedulableTriggerInputTypes.TIME_INTERVAL, seconds, repeats, channelId }
  }
  return { channelId }
}

export async function laidNotices(): Promise<LaidNotice[]> {
  const requests = await getAllScheduledNotificationsAsync()
  return requests.map(({ identifier, content, trigger }) => {
    // What the phone gives back has more fields, and a date as a number.
    const given = trigger as { value?: number; date?: number; seconds?: number; repeats?: boolean; channelId?: string }
    const channelId = given?.channelId
    const at = given?.value ?? given?.date
    const own: NoticeTrigger | null =
      at !== undefined
        ? { date: new Date(at), channelId }
        : given?.seconds !== undefined
          ? { seconds: given.seconds, repeats: given.repeats, channelId }
          : null
    return { identifier, content: ownContent(content), trigger: own }
  })
}

type PlatformContent = NotificationResponse['notification']['request']['content']

function ownContent(content: PlatformContent): NoticeContent {
  const { categoryIdentifier, sticky } = content as { categoryIdentifier?: string | null; sticky?: boolean }
  return {
    title: content.title ?? '',
    body: content.body ?? '',
    subtitle: content.subtitle ?? undefined,
    data: content.data ?? undefined,
    categoryIdentifier: categoryIdentifier ?? undefined,
    sticky,
  }
}

export const cancelNotice = (identifier: string): Promise<void> => cancelScheduledNotificationAsync(identifier)

/** Those that wait, and those that show already: they name people and habits as well. */
export async function cancelAllNotices(): Promise<void> {
  await Promise.all([cancelAllScheduledNotificationsAsync(), dismissAllNotificationsAsync()])
}

/** Takes a notification away that shows already. */
export const dismissNotice = (identifier: string): Promise<void> => dismissNotificationAsync(identifier)

export async function setChannel(id: string, channel: Channel): Promise<void> {
  const { name, description, importance, isPrivate, silent } = channel
  await setNotificationChannelAsync(id, {
    name,
    description,
    importance: IMPORTANCE[importance],
    lockscreenVisibility: isPrivate ? AndroidNotificationVisibility.PRIVATE : undefined,
    ...(silent ? { sound: null, enableVibrate: false, vibrationPattern: null } : {}),
    ...(importance === 'high' ? { enableVibrate: true } : {}),
  })
}

export type NoticeButton = { identifier: string; title: string; opensApp: boolean }

export async function setNoticeButtons(category: string, buttons: NoticeButton[]): Promise<void> {
  await setNotificationCategoryAsync(
    category,
    buttons.map(({ identifier, title, opensApp }) => ({
      identifier,
      buttonTitle: title,
      options: { opensAppToForeground: opensApp },
    })),
  )
}

/** While the app is open, notifications show as they do otherwise: banner, list and sound, no badge. */
export function showNoticesWhileOpen() {
  setNotificationHandler({
    handleNotification: async () => ({
      shouldShowBanner: true,
      shouldShowList: true,
      shouldPlaySound: true,
      shouldSetBadge: false,
    }),
  })
}

/** Calls back for every tap, the one that started the app among them. */
export function onNoticeTap(listener: (tap: NoticeTap) => void): () => void {
  const tell = ({ notification, actionIdentifier }: NotificationResponse) => {
    const { identifier, content } = notification.request
    listener({ identifier, action: actionIdentifier, content: ownContent(content) })
  }
  const first = getLastNotificationResponse()
  if (first) {
    clearLastNotificationResponse()
    tell(first)
  }
  const subscription = addNotificationResponseReceivedListener((response) => {
    clearLastNotificationResponse()
    tell(response)
  })
  return () => subscription.remove()
}
