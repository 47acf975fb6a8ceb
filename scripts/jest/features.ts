import { globSync } from 'node:fs'
import { join } from 'node:path'
import { setFeatures } from '@/core/joins'

const features = join(__dirname, '../../src/features')
const found = (name: string) =>
  globSync(`**/${name}`, { cwd: features })
    .sort()
    .map((file) => require(join(features, file)).default)

// The app's bundler finds these files; here the disk is asked, once a test needs them.
setFeatures({ joins: () => found('joins.ts'), daySources: async () => found('day-source.ts') })
