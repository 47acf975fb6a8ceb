import { readFileSync } from 'node:fs'
import { PACKAGES } from './credits'

test.each(PACKAGES)('%s is under the MIT License, as the screen says', (name) => {
  // Not every package lets its own description be imported.
  const { license } = JSON.parse(readFileSync(`node_modules/${name}/package.json`, 'utf8'))
  expect(license).toMatch(/^MIT\b/)
})
