import { readdirSync } from 'node:fs'
import { type Answer, type Call, type Context, Refusal, type Route } from '../http.ts'
import { catalogue } from './catalogue-search.ts'
import { exerciseData } from './exercise-data.ts'
import { gifPicture } from './gif-search.ts'
import { mapTile } from './map-tiles.ts'

/** What a function's file exports as its default. It looks at `call.claims` itself: anybody may call. */
export type BackendFunction = (call: Call, ctx: Context) => Promise<Answer>

const ROOT = '/functions/v1/'

// A function is a file beside this one and is called by its name, with or without a path behind it.
const files = readdirSync(import.meta.dirname).filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts'))

async function callFunction(call: Call, ctx: Context) {
  const name = call.path.slice(ROOT.length).split('/')[0]
  const file = files.find((candidate) => candidate === `${name}.ts`)
  const run = file && (await import(`./${file}`)).default
  if (!run) throw new Refusal(404, { code: 'NOT_FOUND', message: 'Requested function was not found' })
  return (run as BackendFunction)(call, ctx)
}

export const functionRoutes: Route[] = [
  { method: 'POST', prefix: ROOT, anyToken: true, handle: callFunction },
  { method: 'GET', prefix: ROOT, anyToken: true, handle: callFunction },
  { method: 'GET', prefix: '/gifs/', anyToken: true, handle: gifPicture },
  { method: 'GET', prefix: '/tiles/', anyToken: true, handle: mapTile },
  { method: 'GET', prefix: '/catalogues/', anyToken: true, handle: catalogue },
  { method: 'GET', prefix: '/exercise-data/', anyToken: true, handle: exerciseData },
]
