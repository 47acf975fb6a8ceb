import { onBackButton } from './back-button'
import type { DialogQuestion } from './dialog'

export type { DialogButton, DialogQuestion } from './dialog'

/** In its first half second nobody has read it: what is tapped then was meant for what lay there, or ends a double tap. */
const STYLE = `
@keyframes unread { from, to { pointer-events: none } }
.system-dialog { animation: unread .5s; margin: auto; border: 0; padding: 0; width: min(320px, calc(100vw - 48px)); border-radius: 20px;
  font: 400 .9375rem/1.4 BricolageGrotesque_400Regular, system-ui, sans-serif; overflow-wrap: anywhere;
  color: light-dark(#1D2A23, #F2EDE3); background: light-dark(#FFFDF8, #24231F); box-shadow: 0 12px 40px rgba(0,0,0,.28) }
.system-dialog::backdrop { background: rgba(0,0,0,.42) }
.system-dialog h2 { margin: 22px 22px 6px; font: 700 1.0625rem/1.35 BricolageGrotesque_700Bold, system-ui, sans-serif }
.system-dialog p { margin: 0 22px; max-height: 50vh; overflow: auto; white-space: pre-line; color: light-dark(#57625B, #C9C3B8) }
.system-dialog div { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 4px; padding: 14px 12px 12px }
.system-dialog div:has(:nth-child(3)) { flex-direction: column; align-items: flex-end }
.system-dialog button { min-height: 44px; padding: 0 14px; border: 0; border-radius: 12px; background: none; cursor: pointer;
  font: 600 .9375rem BricolageGrotesque_600SemiBold, system-ui, sans-serif; color: light-dark(#9A4A0C, #F5B57A) }
.system-dialog button.cancel { color: light-dark(#57625B, #C9C3B8) }
.system-dialog button.destructive { color: light-dark(#B93A2F, #EC756A) }
.system-dialog button:focus-visible { outline: 2px solid currentColor; outline-offset: -2px }`

let styled = false

/** The browser's twin of the system dialog; Escape, Back and a tap beside it are the cancel button's answer. */
export function showDialog({ title, message, buttons = [{ text: 'OK' }], onDismiss, mustAnswer }: DialogQuestion) {
  if (!styled) {
    document.head.append(Object.assign(document.createElement('style'), { textContent: STYLE }))
    styled = true
  }
  const dialog = Object.assign(document.createElement('dialog'), { className: 'system-dialog' })
  dialog.setAttribute('aria-label', title)
  const row = document.createElement('div')
  let answer = onDismiss ?? buttons.find((button) => button.style === 'cancel')?.onPress
  for (const { text, style = 'default', onPress } of buttons) {
    const button = Object.assign(document.createElement('button'), { textContent: text, className: style })
    button.onclick = () => {
      answer = onPress
      dialog.close()
    }
    row.append(button)
  }
  dialog.append(Object.assign(document.createElement('h2'), { textContent: title }))
  if (message) dialog.append(Object.assign(document.createElement('p'), { textContent: message }))
  dialog.append(row)
  dialog.onclick = (event) => {
    if (event.target === dialog && !mustAnswer) dialog.close()
  }
  // Nothing behind the dialog may take its Escape for its own.
  dialog.onkeydown = (event) => {
    event.stopPropagation()
    if (mustAnswer && event.key === 'Escape') event.preventDefault()
  }
  const offBack = onBackButton(() => {
    if (!mustAnswer) dialog.close()
    return true
  })
  dialog.onclose = () => {
    offBack()
    dialog.remove()
    answer?.()
  }
  document.body.append(dialog)
  dialog.showModal()
}
