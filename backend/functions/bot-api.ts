/*
 * Turns each HTTP call of a bot's program into one JSON reply, whose HTTP status repeats its error
 * code. A call takes one of three paths: a multipart form is read only once its token is known and
 * an upload slot is free, getUpdates waits for news, and everything else goes straight to the
 * database function `bot_api`. Calls of that function queue by token in this process, while
 * uploads are counted by the bot's id. What is thrown on the way becomes a reply in the outermost
 * function.
 */
import { DISK_FULL, type Tx } from '../db.ts'
import { readForm } from '../form.ts'
import { type Answer, type Call, type Context, Refusal } from '../http.ts'
import { inTurns } from '../in-turns.ts'
import { sweepFiles, writeBytes } from '../storage/files.ts'
import { describeFile, type SentFile, wrong } from './bots/sent-file.ts'
import { askUntil } from './bots/waiting.ts'

// What the programs of bots call. The methods themselves stand in `schema/319-bot-api.sql`.

type Reply = { ok: true; result: unknown } | { ok: false; error_code: number; description: string }
type Args = Record<string, unknown>
/**
 * One row of `bot_api`. Without a `file_path` no file is recorded in `storage.objects`.
 */
type Called = { answer: Reply; file_path: string | null; file_owner: string | null }

/**
 * For the file alone. The whole form may be larger by LARGEST_ARGS, which leaves room for its
 * words.
 */
const LARGEST_FILE = 10 * 1024 * 1024
/** Far more than the longest words with all their buttons, or a hundred commands. */
const LARGEST_ARGS = 256 * 1024
const UPLOADS_AT_A_TIME = 3
/**
 * In seconds. A longer `timeout` is cut to this, not refused.
 */
const LONGEST_WAIT = 50

/**
 * Keyed in lower case, as the method is looked up. The value is also the name of the form field
 * that has to hold the file.
 */
const FILE_METHODS: Record<string, SentFile['kind']> = { sendphoto: 'photo', senddocument: 'document' }

export default async function botApi(call: Call, ctx: Context): Promise<Answer> {
  try {
    const reply = await run(call, ctx)
    return { status: reply.ok ? 200 : reply.error_code, body: reply }
  } catch (error) {
    const { status, body } = refusalOf(error)
    return { status, body: { ok: false, error_code: status, description: (body as { message?: string }).message } }
  }
}

/** Programs read one form of refusal, whatever went wrong. */
function refusalOf(error: unknown): Refusal {
  if (error instanceof Refusal) return error
  // Some signs can't be stored at all, and the database says so before the method runs.
  const { code = '', message = '' } = error as { code?: string; message?: string }
  // Class 22 of the SQLSTATE codes is for data that doesn't fit, such as 22021 for a sign outside
  // the encoding. That is the caller's to mend, so it becomes a 400 and is not logged.
  if (/^22...$/.test(code)) return wrong('something that was sent has the wrong form')
  console.error(error)
  if (code === DISK_FULL) return new Refusal(503, { message: `Service Unavailable: ${message}` })
  return new Refusal(500, { message: 'Internal Server Error' })
}

async function run(call: Call, ctx: Context): Promise<Reply> {
  if (call.method !== 'POST') throw new Refusal(405, { message: 'Method Not Allowed: every call is a POST' })
  const token = /^bearer +(\S+)$/i.exec(call.headers.authorization ?? '')?.[1] ?? ''
  // Drops the first four pieces: `/a/b/c/sendPhoto` splits into an empty one, a, b, c and
  // `sendPhoto`. Further slashes stay in the name, so a longer path can't pass for a known method.
  const method = call.path.split('/').slice(4).join('/')
  const ask = (args: Args, asked = method) => callMethod(ctx, token, asked, args)
  if (/^multipart\/form-data/i.test(call.headers['content-type'] ?? '')) {
    // Nothing is read of whoever may not call.
    const known = await ask({}, 'getMe')
    return known.ok ? uploading((known.result as { id: string }).id, () => takeForm(call, ctx, token, method)) : known
  }

  if (method.toLowerCase() !== 'getupdates') return ask(await argsOf(call))
  // Waiting is registered under the bot's id, not its token, so the id has to be known before
  // `askUntil`.
  const bot = await botOf(ctx, token)
  if (!bot) throw new Refusal(401, { message: 'Unauthorized' })
  const args = await argsOf(call)
  // What is no number gives NaN and so no wait; -5 becomes 0, and 120 becomes 50.
  const seconds = Math.min(Math.max(Number(args.timeout) || 0, 0), LONGEST_WAIT)
  // A refusal ends the wait too. The cast to a list is reached only for a reply that is ok.
  const isNews = (reply: Reply) => !reply.ok || (reply.result as unknown[]).length > 0
  // Each question takes a new turn in `callMethod`, so the bot's other calls can run while this
  // one waits.
  const reply = await askUntil(ctx.db, bot, seconds, () => ask(args), isNews)
  if (!reply) throw new Refusal(409, { message: 'Conflict: another getUpdates has taken the place of this one' })
  return reply
}

/** The database takes a bot's calls one by one. Those that wait for it there would keep connections from everybody else. */
const turns = inTurns(1)

async function callMethod(ctx: Context, token: string, method: string, args: Args): Promise<Reply> {
  // The turn comes first and the connection second; the other way round, waiting calls would hold
  // connections.
  const called = await turns(token, () =>
    ctx.db.as({ role: 'service_role' }, (tx) => callIn(tx, token, method, args, null)),
  )
  return called.answer
}

async function callIn(tx: Tx, token: string, method: string, args: Args, file: SentFile | null): Promise<Called> {
  // A missing file has to arrive as SQL null; stringified, it would be the JSON text `null`.
  const params = [token, method, JSON.stringify(args), file && JSON.stringify(file)]
  const [called] = await tx.query<Called>('select * from bot_api($1, $2, $3, $4)', params)
  return called as Called
}

async function botOf(ctx: Context, token: string): Promise<string | null> {
  const [found] = await ctx.db.as({ role: 'service_role' }, (tx) =>
    tx.query<{ bot: string | null }>('select bot_of_token($1) as bot', [token]),
  )
  return found?.bot ?? null
}

async function argsOf(call: Call): Promise<Args> {
  await call.body(LARGEST_ARGS)
  const sent = (await call.json()) ?? {}
  // A JSON null has already become an empty object here, so lists are all that `typeof` lets slip
  // through.
  if (typeof sent !== 'object' || Array.isArray(sent)) throw wrong('send a JSON object')
  return sent as Args
}

/**
 * Running uploads by bot id. The entry goes with the last of them, so the map doesn't grow with
 * every bot ever seen.
 */
const uploads = new Map<string, number>()

/** Files are held in memory until they are stored, so each bot sends only so many at a time. */
async function uploading(bot: string, take: () => Promise<Reply>): Promise<Reply> {
  // There is no await between reading the count and setting it, so two requests can't take the
  // same slot.
  const running = uploads.get(bot) ?? 0
  if (running >= UPLOADS_AT_A_TIME) {
    throw new Refusal(429, { message: `Too Many Requests: a bot uploads ${UPLOADS_AT_A_TIME} files at a time` })
  }
  uploads.set(bot, running + 1)
  try {
    return await take()
  } finally {
    // Read again, because other uploads of the bot may have begun or ended in the meantime.
    const left = (uploads.get(bot) ?? 1) - 1
    if (left > 0) uploads.set(bot, left)
    else uploads.delete(bot)
  }
}

const tooLarge = (why: string) => new Refusal(413, { message: `Request Entity Too Large: ${why}` })

async function takeForm(call: Call, ctx: Context, token: string, method: string): Promise<Reply> {
  const form = readForm(await call.body(LARGEST_FILE + LARGEST_ARGS), call.headers['content-type'] ?? '')
  if (!form) throw wrong('the form can not be read')
  const fields = form.filter(({ fileName }) => fileName === null)
  // The body was let in up to the size of file and words together. A form with 5 MB of words and
  // no file is stopped only here.
  if (fields.reduce((sum, { bytes }) => sum + bytes.length, 0) > LARGEST_ARGS)
    throw tooLarge('all words together have up to 256 KB')
  // Every value is a string here, and of two fields with one name the later wins.
  const args = Object.fromEntries(fields.map(({ name, bytes }) => [name, bytes.toString()]))
  const kind = FILE_METHODS[method.toLowerCase()]
  const sent = form.find(({ name, fileName }) => name === kind && fileName !== null)
  if (!kind || !sent) return callMethod(ctx, token, method, args)

  if (sent.bytes.length > LARGEST_FILE) throw tooLarge('files have up to 10 MB')
  const file = await describeFile(sent.bytes, sent.fileName ?? '', kind)
  // Written before the turn is taken, so that a slow disk holds up neither the queue nor a
  // transaction.
  const version = await writeBytes(ctx, sent.bytes)
  try {
    // The message and its file are there at one moment, or neither is.
    const store = async (tx: Tx) => {
      const { answer, file_path, file_owner } = await callIn(tx, token, method, args, file)
      if (file_path) {
        await tx.query(
          `insert into storage.objects (bucket_id, name, owner, version, metadata) values ('bot-media', $1, $2, $3, $4)`,
          [file_path, file_owner, version, { mimetype: file.mime, size: file.size, cacheControl: 'max-age=3600' }],
        )
      }
      return answer
    }
    // Without this await the sweep below would start before the transaction has ended.
    return await turns(token, () => ctx.db.admin(store))
  } finally {
    // Runs after success and failure alike. Its own failure is only logged, or a message that was
    // stored would be reported as an error.
    await sweepFiles(ctx, version).catch((error) => console.error(error))
  }
}
