import { PACKAGES } from './credits'

test.each(PACKAGES)('%s is under the MIT License, as the screen says', (name) => {
  const { license } = jest.requireActual(`${name}/package.json`)
  expect(license).toMatch(/^MIT\b/)
})
