import { type Joins, setFeatures } from '@/core/joins'

const files = require.context<Joins>('../features', true, /\/joins\.ts$/)
const joins = files.keys().map((key) => files(key).default)

setFeatures({
  joins: () => joins,
  daySources: () => import('./day-sources').then((found) => found.daySources),
})
