import type { Claims, Tx } from '../db.ts'
import type { Answer, Call, Context } from '../http.ts'
import { readSigned, signToken } from '../tokens.ts'
import { readBytes, sweepFiles, writeBytes } from './files.ts'
import { readFirstFile } from './first-files.ts'
import { asRefusal, fieldsOf, notFound, refusal, textsOf } from './refusals.ts'
import { readUpload, type Upload } from './upload.ts'

/** A file by its bucket and its path in it. */
export type Place = { bucket: string; name: string }

type Row = { id: string; name: string; version: string; metadata: Upload['metadata']; updated_at: Date }

/** Changes rows as the caller, then sweeps the bytes that fell loose: a replaced file's, or `written` if refused. */
async function change<T>(ctx: Context, claims: Claims, work: (tx: Tx) => Promise<T>, written?: string) {
  try {
    return await ctx.db.as(claims, work)
  } catch (error) {
    throw asRefusal(error)
  } finally {
    // What stays behind goes with a later sweep: the change itself is done.
    await sweepFiles(ctx, written).catch((error) => console.error(error))
  }
}

async function find(ctx: Context, claims: Claims | 'anybody', { bucket, name }: Place): Promise<Row> {
  const read = (tx: Tx) =>
    tx.query<Row>('select * from storage.objects where bucket_id = $1 and name = $2', [bucket, name])
  const [row] = await (claims === 'anybody' ? ctx.db.admin(read) : ctx.db.as(claims, read))
  if (!row) throw notFound()
  return row
}

export async function upload(call: Call, ctx: Context, { bucket, name }: Place): Promise<Answer> {
  const { bytes, metadata } = await readUpload(call)
  const version = await writeBytes(ctx, bytes)
  const replace = 'update set version = excluded.version, metadata = excluded.metadata'
  const insert = `insert into storage.objects (bucket_id, name, version, metadata) values ($1, $2, $3, $4)
    ${call.headers['x-upsert'] === 'true' ? `on conflict (bucket_id, name) do ${replace}` : ''} returning id`
  const update = `update storage.objects set version = $3, metadata = $4 where bucket_id = $1 and name = $2 returning id`
  const [row] = await change(
    ctx,
    call.claims,
    (tx) =>
      tx.query<{ id: string }>(call.method === 'PUT' ? update : insert, [
        bucket,
        name,
        version,
        JSON.stringify(metadata),
      ]),
    version,
  )
  if (!row) throw notFound()
  return { status: 200, body: { Id: row.id, Key: `${bucket}/${name}` } }
}

/** A file's bytes, for whoever has shown that they may read it, whole or the part that a player asks for. */
function send(call: Call, row: Omit<Row, 'id'>, bytes: Buffer): Answer {
  const saveAs = call.query.get('download')
  const headers: Record<string, string> = {
    'content-type': row.metadata.mimetype,
    'cache-control': row.metadata.cacheControl,
    'last-modified': row.updated_at.toUTCString(),
    etag: `"${row.version}"`,
    'accept-ranges': 'bytes',
    // A page or drawing that somebody uploaded must not run as a page of this address.
    'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
    'x-content-type-options': 'nosniff',
    ...(saveAs === null
      ? {}
      : {
          'content-disposition': `attachment; filename*=UTF-8''${encodeURIComponent(saveAs || (row.name.split('/').at(-1) ?? ''))}`,
        }),
  }
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(call.headers.range ?? '') ?? []
  const start = Number(from ?? 0)
  const end = Math.min(to ? Number(to) : bytes.length - 1, bytes.length - 1)
  const whole = from === undefined || start > end
  const body = whole ? bytes : bytes.subarray(start, end + 1)
  headers['content-length'] = String(body.length)
  if (!whole) headers['content-range'] = `bytes ${start}-${end}/${bytes.length}`
  return { status: whole ? 200 : 206, headers, body }
}

const sendFound = async (call: Call, ctx: Context, row: Row) => send(call, row, await readBytes(ctx, row.version))

export async function download(call: Call, ctx: Context, place: Place) {
  return sendFound(call, ctx, await find(ctx, call.claims, place))
}

export async function downloadPublic(call: Call, ctx: Context, place: Place) {
  const [open] = await ctx.db.admin((tx) =>
    tx.query('select from storage.buckets where id = $1 and public', [place.bucket]),
  )
  if (!open) throw refusal(404, 'NoSuchBucket', 'Bucket not found')
  const first = await readFirstFile(place.bucket, place.name)
  return first ? send(call, first.row, first.bytes) : sendFound(call, ctx, await find(ctx, 'anybody', place))
}

export async function downloadSigned(call: Call, ctx: Context, place: Place) {
  const token = readSigned(call.query.get('token') ?? '')
  if (token?.use !== 'file' || token.bucket !== place.bucket || token.name !== place.name) {
    throw refusal(400, 'InvalidJWT', 'The signed address has ended or is not valid')
  }
  // Whoever asked for the address may have been blocked since, have left the circle, or have signed out.
  const claims: Claims = { role: 'authenticated', sub: String(token.sub), session_id: String(token.session_id) }
  return sendFound(call, ctx, await find(ctx, claims, place))
}

/** The client adds its own base address, and encodes what needs it. */
function signedUrl({ sub, session_id }: Claims, { bucket, name }: Place, seconds: number) {
  return `/object/sign/${bucket}/${name}?token=${signToken({ use: 'file', bucket, name, sub, session_id }, seconds)}`
}

const LONGEST_SECONDS = 86_400

function secondsOf({ expiresIn }: Record<string, unknown>) {
  if (typeof expiresIn === 'number' && expiresIn > 0) return Math.min(expiresIn, LONGEST_SECONDS)
  throw refusal(400, 'InvalidRequest', 'expiresIn must be a number of seconds')
}

export async function sign(call: Call, ctx: Context, place: Place): Promise<Answer> {
  const seconds = secondsOf(await fieldsOf(call))
  await find(ctx, call.claims, place)
  return { status: 200, body: { signedURL: signedUrl(call.claims, place, seconds) } }
}

export async function signMany(call: Call, ctx: Context, bucket: string): Promise<Answer> {
  const body = await fieldsOf(call)
  const seconds = secondsOf(body)
  const paths = textsOf(body.paths)
  const rows = await ctx.db.as(call.claims, (tx) =>
    tx.query<{ name: string }>('select name from storage.objects where bucket_id = $1 and name = any ($2)', [
      bucket,
      paths,
    ]),
  )
  const readable = new Set(rows.map(({ name }) => name))
  const error = 'Either the object does not exist or you do not have access to it'
  const answers = paths.map((path) =>
    readable.has(path)
      ? { path, error: null, signedURL: signedUrl(call.claims, { bucket, name: path }, seconds) }
      : { path, error, signedURL: null },
  )
  return { status: 200, body: answers }
}

export async function info(call: Call, ctx: Context, place: Place): Promise<Answer> {
  const { metadata, ...row } = await find(ctx, call.claims, place)
  const { size, mimetype, cacheControl } = metadata
  const facts = {
    size,
    content_type: mimetype,
    cache_control: cacheControl,
    last_modified: row.updated_at,
    metadata: {},
  }
  return { status: 200, body: { ...row, ...facts, etag: `"${row.version}"` } }
}

export async function remove(call: Call, ctx: Context, bucket: string): Promise<Answer> {
  const names = textsOf((await fieldsOf(call)).prefixes)
  const gone = await change(ctx, call.claims, (tx) =>
    tx.query<object>('delete from storage.objects where bucket_id = $1 and name = any ($2) returning *', [
      bucket,
      names,
    ]),
  )
  return { status: 200, body: gone }
}

type Transfer = { bucketId: string; sourceKey: string; destinationKey: string; destinationBucket?: string }

export async function copy(call: Call, ctx: Context): Promise<Answer> {
  const { bucketId, sourceKey, destinationKey, destinationBucket = bucketId } = (await fieldsOf(call)) as Transfer
  const source = await find(ctx, call.claims, { bucket: bucketId, name: sourceKey })
  const version = await writeBytes(ctx, await readBytes(ctx, source.version))
  const [row] = await change(
    ctx,
    call.claims,
    (tx) =>
      tx.query<{ id: string }>(
        'insert into storage.objects (bucket_id, name, version, metadata) values ($1, $2, $3, $4) returning id',
        [destinationBucket, destinationKey, version, JSON.stringify(source.metadata)],
      ),
    version,
  )
  return { status: 200, body: { Id: row?.id, Key: `${destinationBucket}/${destinationKey}` } }
}

export async function move(call: Call, ctx: Context): Promise<Answer> {
  const { bucketId, sourceKey, destinationKey, destinationBucket = bucketId } = (await fieldsOf(call)) as Transfer
  const moved = await change(ctx, call.claims, (tx) =>
    tx.query('update storage.objects set bucket_id = $3, name = $4 where bucket_id = $1 and name = $2 returning id', [
      bucketId,
      sourceKey,
      destinationBucket,
      destinationKey,
    ]),
  )
  if (moved.length === 0) throw notFound()
  return { status: 200, body: { message: 'Successfully moved' } }
}
