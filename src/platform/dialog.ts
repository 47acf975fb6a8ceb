import { Alert } from 'react-native'

export type DialogButton = { text: string; style?: 'default' | 'cancel' | 'destructive'; onPress?: () => void }
export type DialogQuestion = { title: string; message?: string; buttons?: DialogButton[] }

/** Asks in the system's own dialog. Closing it without an answer is the cancel button's answer. */
export function showDialog({ title, message, buttons = [{ text: 'OK' }] }: DialogQuestion) {
  const cancel = buttons.find((button) => button.style === 'cancel')
  Alert.alert(title, message, buttons, { cancelable: true, onDismiss: cancel?.onPress })
}
