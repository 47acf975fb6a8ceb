import {
  ImpactFeedbackStyle,
  impactAsync,
  NotificationFeedbackType,
  notificationAsync,
  selectionAsync,
} from 'expo-haptics'

// A phone without a vibrator refuses; nobody needs to hear of it.
const quietly = (request: Promise<unknown>) => void request.catch(() => {})

export const vibrate = {
  light: () => quietly(impactAsync(ImpactFeedbackStyle.Light)),
  medium: () => quietly(impactAsync(ImpactFeedbackStyle.Medium)),
  success: () => quietly(notificationAsync(NotificationFeedbackType.Success)),
  warning: () => quietly(notificationAsync(NotificationFeedbackType.Warning)),
  selection: () => quietly(selectionAsync()),
}
