/** @jest-environment jsdom */

jest.mock('react-native-reanimated', () => ({ Easing: { bezier: () => undefined }, ReduceMotion: {} }))

const PAGE = 'width=device-width, initial-scale=1'

/** What the page asks of a browser. Only those of iPhones know the property. */
function viewportOn(phone: 'iPhone' | 'Android') {
  document.head.innerHTML = `<meta name="viewport" content="${PAGE}">`
  const supports = (property: string) => property !== '-webkit-touch-callout' || phone === 'iPhone'
  Object.assign(globalThis, { CSS: { supports } })
  jest.isolateModules(() => void require('./keyboard'))
  return document.querySelector('meta')?.content
}

test('an iPhone leaves the page as large as it is when somebody writes, and elsewhere people can still enlarge it', () => {
  expect(viewportOn('iPhone')).toBe(`${PAGE}, maximum-scale=1`)
  expect(viewportOn('Android')).toBe(PAGE)
})
