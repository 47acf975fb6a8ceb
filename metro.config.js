const { mkdirSync } = require('node:fs')
const { join } = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')
const { inTwoPieces } = require('./metro.pieces')

const config = getDefaultConfig(__dirname)
const [Store] = config.cacheStores.map((store) => store.constructor)

// In the project and not in the machine's common folder, where another person's files would be in the way.
const cache = join(__dirname, 'node_modules/.cache/metro')
mkdirSync(cache, { recursive: true })
config.cacheStores = [new Store({ root: cache })]
config.fileMapCacheDirectory = cache

// What is made here is no source.
const made = ['.build', '.data', 'looks'].map((name) => new RegExp(`^${RegExp.escape(join(__dirname, name))}`))
config.resolver.blockList = [...config.resolver.blockList, ...made]

// A module runs when it is first used, not when a file names it: the first screen starts a fifth sooner.
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
})

const serialize = config.serializer.customSerializer
config.serializer.customSerializer = (entry, before, graph, options) => {
  const isBrowsers = graph.transformOptions.platform === 'web' && !options.dev
  return serialize(entry, before, isBrowsers ? inTwoPieces(graph, __dirname) : graph, options)
}

module.exports = config
