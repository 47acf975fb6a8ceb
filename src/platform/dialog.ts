import { Alert } from 'react-native'

export type DialogButton = { text: string; style?: 'default' | 'cancel' | 'destructive'; onPress?: () => void }
export type DialogQuestion = {
  title: string
  message?: string
  buttons?: DialogButton[]
  onDismiss?: () => void
  /** Where no answer would lose something: only a button closes it. */
  mustAnswer?: boolean
}

/** Asks in the system's own dialog. Closing it without an answer is the cancel button's, unless `onDismiss` is given. */
export function showDialog({ title, message, buttons = [{ text: 'OK' }], onDismiss, mustAnswer }: DialogQuestion) {
  const cancel = buttons.find((button) => button.style === 'cancel')
  Alert.alert(title, message, buttons, { cancelable: !mustAnswer, onDismiss: onDismiss ?? cancel?.onPress })
}
