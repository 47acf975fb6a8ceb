import { readFileSync } from 'node:fs'

// A phone's build holds each native package once. npm brings what one of them needs and nobody named, in its newest release:
// of the next SDK, which then demands newer tools than all others.
test("the SDK's packages stand once each, and all belong to one SDK", () => {
  const { packages } = JSON.parse(readFileSync('package-lock.json', 'utf8'))
  const found = Object.entries<{ version: string }>(packages).flatMap(([path, { version }]) => {
    const [, name] = /node_modules\/(expo(?:-[^/]+)?)$/.exec(path) ?? []
    return name ? [{ name, release: version.split('.')[0] }] : []
  })
  const sdk = found.find(({ name }) => name === 'expo')?.release
  const names = found.map(({ name }) => name)
  expect(names.filter((name, at) => names.indexOf(name) !== at)).toEqual([])
  // Two that only serve its tools have numbers of their own.
  const others = found.filter(({ release }) => release !== sdk).map(({ name }) => name)
  expect(others).toEqual(['expo-modules-cli', 'expo-modules-macros'])
})
