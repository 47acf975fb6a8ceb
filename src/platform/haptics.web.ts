/** Browsers on a desk have no vibrator: the requests end here. */
const nothing = () => {}

export const vibrate = {
  light: nothing,
  medium: nothing,
  success: nothing,
  warning: nothing,
  selection: nothing,
}
