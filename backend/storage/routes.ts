import type { Answer, Call, Context, Route } from '../http.ts'
import { list } from './list.ts'
import {
  copy,
  download,
  downloadPublic,
  downloadSigned,
  info,
  move,
  type Place,
  remove,
  sign,
  signMany,
  upload,
} from './objects.ts'
import { refusal } from './refusals.ts'

const ROOT = '/storage/v1/'

type OnFile = (call: Call, ctx: Context, place: Place) => Promise<Answer>

/** `isOpen` is for addresses that a browser opens without a key. */
const route = (method: string, root: string, handle: Route['handle'], isOpen = false): Route => ({
  method,
  prefix: ROOT + root,
  anyToken: isOpen,
  handle: (call, ctx) => {
    // Said before anything is read: a file can be large.
    if (!isOpen && !call.claims.sub) throw refusal(401, 'Unauthorized', 'Only somebody signed in can do this')
    return handle(call, ctx)
  },
})

/** "<root>/<bucket>/<path>" */
const onFile = (method: string, root: string, handle: OnFile, isOpen = false): Route =>
  route(
    method,
    root,
    (call, ctx) => {
      const [bucket = '', ...path] = partsOf(call, ROOT + root)
      return handle(call, ctx, { bucket, name: path.join('/') })
    },
    isOpen,
  )

type OnBucket = (call: Call, ctx: Context, bucket: string) => Promise<Answer>

const onBucket = (method: string, root: string, handle: OnBucket): Route =>
  route(method, root, (call, ctx) => handle(call, ctx, partsOf(call, ROOT + root).join('/')))

function partsOf(call: Call, root: string) {
  try {
    return call.path.slice(root.length).split('/').map(decodeURIComponent)
  } catch {
    throw refusal(400, 'InvalidKey', 'Invalid key')
  }
}

/** Signing takes one file by its address, or many of a bucket by their paths. */
const signOneOrMany: OnFile = (call, ctx, place) =>
  place.name ? sign(call, ctx, place) : signMany(call, ctx, place.bucket)

export const storageRoutes: Route[] = [
  onFile('GET', 'object/public/', downloadPublic, true),
  onFile('HEAD', 'object/public/', downloadPublic, true),
  onFile('GET', 'object/sign/', downloadSigned, true),
  onFile('HEAD', 'object/sign/', downloadSigned, true),
  onFile('POST', 'object/sign/', signOneOrMany),
  onFile('GET', 'object/info/', info),
  onBucket('POST', 'object/list/', list),
  route('POST', 'object/copy', copy),
  route('POST', 'object/move', move),
  onFile('GET', 'object/authenticated/', download),
  onFile('GET', 'object/', download),
  onFile('HEAD', 'object/', download),
  onFile('POST', 'object/', upload),
  onFile('PUT', 'object/', upload),
  onBucket('DELETE', 'object/', remove),
]
