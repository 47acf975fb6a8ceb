import type { FadeInDown, FadeInLeft, FadeInRight } from 'react-native-reanimated'

// An entrance with values of its own leaves its view fixed at the place where it arrived, out of the page's flow. So
// the browser's own three entrances are given the app's distances, once for all.
const FROM = { FadeInDown: 'translateY(10px)', FadeInRight: 'translateX(18px)', FadeInLeft: 'translateX(-18px)' }

if (typeof document !== 'undefined') {
  const sheet = new CSSStyleSheet()
  for (const [name, transform] of Object.entries(FROM)) {
    sheet.insertRule(
      `@keyframes ${name} { from { opacity: 0; transform: ${transform} } to { opacity: 1; transform: none } }`,
    )
  }
  document.adoptedStyleSheets.push(sheet)

  // The router hides each screen under another, and the browser would play these anew whenever it is back in view.
  document.addEventListener('animationend', ({ animationName, target }) => {
    if (/^FadeIn/.test(animationName) && target instanceof HTMLElement) target.style.animationName = ''
  })
}

export const fromBelow = (_distance: number, entrance: FadeInDown) => entrance
export const fromRight = (_distance: number, entrance: FadeInRight) => entrance
export const fromLeft = (_distance: number, entrance: FadeInLeft) => entrance
