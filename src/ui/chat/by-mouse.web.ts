import type { MouseEvent } from 'react'
import { PointerType } from 'react-native-gesture-handler'

// A mouse selects words. Under a finger they can't be, or holding a message would select one of them.
const BY_MOUSE = 'data-by-mouse'
const WORDS = `[${BY_MOUSE}] [data-words] { user-select: text !important; -webkit-user-select: text !important }`

let byMouse = false
/** Whether the last press was on selected words. A Mac's right click selects one by itself before it asks for a menu. */
let onSelected = false

if (typeof document !== 'undefined') {
  document.head.append(Object.assign(document.createElement('style'), { textContent: WORDS }))
  const see = ({ pointerType, target, type }: PointerEvent) => {
    byMouse = pointerType === 'mouse'
    document.documentElement.toggleAttribute(BY_MOUSE, byMouse)
    if (type === 'pointerdown') onSelected = isSelecting() && !!getSelection()?.containsNode(target as Node, true)
  }
  addEventListener('pointerover', see, { capture: true, passive: true })
  addEventListener('pointerdown', see, { capture: true, passive: true })
  // Gestures keep the browser's menu away. Here it has "Copy".
  const leave = (event: Event) => byMouse && onSelected && event.stopPropagation()
  addEventListener('contextmenu', leave, true)
}

export const isMouse = (pointer: PointerType): boolean => pointer === PointerType.MOUSE

/** Whether words are selected just now. */
export const isSelecting = (): boolean => getSelection()?.isCollapsed === false

/** For what holds words that a mouse may select. */
export const selectable: object = { dataSet: { words: '' } }

/** Opens a menu by right click, but over selected words: there the browser's own comes. */
export const rightClick = (open: () => void): object => ({
  onContextMenu: (event: MouseEvent) => {
    if (!byMouse) return
    event.preventDefault()
    open()
  },
})
