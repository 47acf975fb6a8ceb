import { Children, type ReactNode } from 'react'

// The page isn't the app's alone: a browser that translates it puts elements of its own in the place of texts.

const isWords = (part: ReactNode) => typeof part === 'string' || typeof part === 'number'

/** Where a bare text stood beside something else, React would go on writing into it, and nobody would see that. */
export function inElements(children: ReactNode): ReactNode {
  if (isWords(children)) return children
  const parts = Children.toArray(children)
  if (parts.every(isWords)) return parts.join('')
  return Children.map(children, (part) => (isWords(part) ? <span>{part}</span> : part))
}

/** No browser translates this: "/start" would mean nothing in other words. */
export const AsWritten = ({ children }: { children: ReactNode }) => <span translate="no">{children}</span>

if (typeof Node !== 'undefined') {
  const { insertBefore, removeChild } = Node.prototype

  // React would give up the whole app for an element that isn't where it was put.
  Node.prototype.removeChild = function <T extends Node>(this: Node, child: T): T {
    return child.parentNode ? (removeChild.call(child.parentNode, child) as T) : child
  }

  Node.prototype.insertBefore = function <T extends Node>(this: Node, node: T, next: Node | null): T {
    let place = next
    while (place && place.parentNode !== this) place = place.parentNode
    return insertBefore.call(this, node, place) as T
  }
}
