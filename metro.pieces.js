const { readFileSync } = require('node:fs')
const { join } = require('node:path')

/** What may be the first screen, with what stands round it. */
const FIRST = ['_layout', 'login', '(tabs)/_layout', '(tabs)/index']

/**
 * The browser's code in two large pieces, beside the small ones of each screen: what the first screen needs, and what others
 * share. By itself the builder makes one of both, which all wait for, or hundreds, and each of them costs a request.
 *
 * It puts together what is needed by the same screens. So the entry is made to need the first screens, and whatever others
 * share to need each other. That changes no code: a module is only run where a file names it.
 */
exports.inTwoPieces = (graph, root) => {
  const modules = new Map(graph.dependencies)
  const need = (from, to) => {
    const module = modules.get(from)
    const dependency = { absolutePath: to, data: { name: to, data: { key: to, asyncType: null, locs: [] } } }
    modules.set(from, { ...module, dependencies: new Map([...module.dependencies, [`piece ${to}`, dependency]]) })
  }

  const [entry] = graph.entryPoints
  const routes = FIRST.map((name) => join(root, 'src/routes', `${name}.tsx`))
  for (const path of [...routes, ...cardsOnToday(modules)]) need(entry, path)

  const first = neededBy(entry, modules)
  const screens = new Set([...modules.values()].flatMap((module) => importedLater(module)))
  const times = new Map()
  for (const screen of screens) {
    for (const path of neededBy(screen, modules)) if (!first.has(path)) times.set(path, (times.get(path) ?? 0) + 1)
  }
  const shared = [...times.keys()].filter((path) => times.get(path) > 1).sort()
  for (const [place, path] of shared.entries()) need(path, shared[(place + 1) % shared.length])
  return { ...graph, dependencies: modules }
}

/** All that runs with a module, and the module itself. */
function neededBy(start, modules) {
  const found = new Set([start])
  for (const path of found) {
    for (const { absolutePath, data } of modules.get(path)?.dependencies.values() ?? []) {
      if (absolutePath && !data.data.asyncType && modules.has(absolutePath)) found.add(absolutePath)
    }
  }
  return found
}

const importedLater = ({ dependencies }) =>
  [...dependencies.values()].flatMap(({ absolutePath, data }) =>
    absolutePath && data.data.asyncType ? absolutePath : [],
  )

/** Features name them in their `joins.ts`: `today: { routine: { card: async () => (await import('./today/…')).TodayRoutine } }`. */
function cardsOnToday(modules) {
  return [...modules.values()].flatMap(({ path, dependencies }) => {
    if (!/features\/[^/]+\/joins\.ts$/.test(path)) return []
    // That line, and what stands deeper below it.
    const cards = /^( *).*\btoday: \{.*\n(?:\1 .*\n)*/m.exec(readFileSync(path, 'utf8'))?.[0] ?? ''
    const names = [...cards.matchAll(/import\('([^']+)'\)/g)].map(([, name]) => name)
    return [...dependencies.values()].flatMap(({ absolutePath, data }) =>
      names.includes(data.name) ? absolutePath : [],
    )
  })
}
