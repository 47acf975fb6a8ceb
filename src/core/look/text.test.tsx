/** @jest-environment jsdom */
import { act, type ReactNode } from 'react'
import { Text } from './text'

const { createRoot } = require('react-dom/client')

/** As browsers do it: an element of their own takes the place of each text, and may come round others. */
function translate(page: Element) {
  for (const part of page.querySelectorAll('*')) {
    for (const node of [...part.childNodes]) {
      const font = document.createElement('font')
      node.replaceWith(font)
      font.append(node.nodeType === Node.TEXT_NODE ? `${node.nodeValue}` : node)
    }
  }
}

test('whatever changes in a text is seen, also where the browser has translated it', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  const page = document.createElement('div')
  const root = createRoot(page)
  const six = <Text key="six">6:00</Text>
  const drawn: [children: ReactNode, read: string][] = [
    [['A line', false], 'A line'],
    [['Two lines', ' · shared'], 'Two lines · shared'],
    [['It rings at ', six], 'It rings at 6:00'],
    [['It rang at ', six, ' sharp'], 'It rang at 6:00 sharp'],
    [['It rang', null], 'It rang'],
  ]
  for (const [children, read] of drawn) {
    await act(async () => root.render(<Text>{children}</Text>))
    expect(page.textContent).toBe(read)
    translate(page)
  }
  act(() => root.unmount())
})
