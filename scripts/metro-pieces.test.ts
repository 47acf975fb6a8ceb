import { join } from 'node:path'

const { inTwoPieces } = require('../metro.pieces')
const { computeBitSetChunkPlan } = require('@expo/metro-config/build/serializer/chunking/computeBitSetChunks')

type Module = { path: string; dependencies: Map<string, object> }

const root = join(__dirname, '..')
const at = (name: string) => join(root, 'src', name)

/** What each file imports; a star marks what it only loads when it is called for. */
const FILES: Record<string, string[]> = {
  'entry.ts': [
    'routes/_layout.tsx',
    'features/todos/joins.ts',
    'routes/chat.tsx*',
    'routes/bots.tsx*',
    'routes/money.tsx*',
  ],
  'routes/_layout.tsx': ['routes/login.tsx*', 'routes/(tabs)/_layout.tsx*', 'routes/(tabs)/index.tsx*'],
  'routes/login.tsx': ['field.tsx'],
  'routes/(tabs)/_layout.tsx': [],
  'routes/(tabs)/index.tsx': ['card.tsx'],
  'features/todos/joins.ts': ['features/todos/today-todos.tsx*', 'features/todos/reminders.ts*'],
  'features/todos/today-todos.tsx': ['card.tsx', 'tick.tsx'],
  'features/todos/reminders.ts': ['nudges.ts'],
  'routes/chat.tsx': ['talk.tsx', 'field.tsx', 'nudges.ts'],
  'routes/bots.tsx': ['talk.tsx', 'tick.tsx'],
  'routes/money.tsx': ['amounts.ts', 'card.tsx'],
  ...Object.fromEntries(
    ['field.tsx', 'card.tsx', 'tick.tsx', 'talk.tsx', 'nudges.ts', 'amounts.ts'].map((name) => [name, []]),
  ),
}

const moduleOf = ([name, imports]: [string, string[]]): [string, Module] => [
  at(name),
  {
    path: at(name),
    dependencies: new Map(
      imports.map((imported) => {
        const file = imported.replace('*', '')
        const short = `./${file
          .split('/')
          .at(-1)
          ?.replace(/\.tsx?$/, '')}`
        const asyncType = imported.endsWith('*') ? 'async' : null
        return [file, { absolutePath: at(file), data: { name: short, data: { key: file, asyncType, locs: [] } } }]
      }),
    ),
  },
]

test('the browser loads first what the first screens need, and what others share in one more piece', () => {
  const graph = { entryPoints: new Set([at('entry.ts')]), dependencies: new Map(Object.entries(FILES).map(moduleOf)) }
  const pieces = inTwoPieces(graph, root)
  const { chunks } = computeBitSetChunkPlan([pieces.dependencies.get(at('entry.ts'))], pieces, { isLazyBundle: false })
  const names = chunks.map(({ modules }: { modules: Set<Module> }) =>
    [...modules].map(({ path }) => path.slice(at('').length + 1)),
  )
  const [first, ...others] = names.sort((a: string[], b: string[]) => b.length - a.length)
  expect(first).toEqual(
    expect.arrayContaining(['routes/login.tsx', 'features/todos/today-todos.tsx', 'tick.tsx', 'card.tsx']),
  )
  expect(first).not.toContain('talk.tsx')
  expect(others).toContainEqual(['nudges.ts', 'talk.tsx'])
  expect(others).toContainEqual(['amounts.ts', 'routes/money.tsx'])
})
