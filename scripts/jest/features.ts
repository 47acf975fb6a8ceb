import { globSync } from 'node:fs'
import { join } from 'node:path'
import { type Joins, setFeatures } from '@/core/joins'

const features = join(__dirname, '../../src/features')
const found = (name: string) =>
  globSync(`**/${name}`, { cwd: features })
    .sort()
    .map((file) => require(join(features, file)).default)

// The app's bundler finds these files; here the disk is asked, once a test needs them.
let joins: Joins[] | undefined
setFeatures({
  joins: () => {
    joins ??= found('joins.ts')
    return joins
  },
  daySources: async () => found('day-source.ts'),
})
