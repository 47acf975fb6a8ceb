import { BackHandler } from 'react-native'

/** Calls when the phone's back button is pressed. A true answer: it has been dealt with. The newest listener is first. */
export function onBackButton(listener: () => boolean): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', listener)
  return () => subscription.remove()
}
