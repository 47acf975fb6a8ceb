import type { Answer, Call, Context } from '../http.ts'
import { fieldsOf } from './refusals.ts'

const SORTS = ['name', 'updated_at', 'created_at']

// A folder exists by its files: it is listed by name alone.
const LIST = (order: string) => `
  with inside as (
    select o.*, substr(o.name, length($2) + 1) as rest from storage.objects o
    where o.bucket_id = $1 and starts_with(o.name, $2)
  ), entries as (
    select rest as name, id, created_at, updated_at, metadata from inside where strpos(rest, '/') = 0
    union all
    select distinct split_part(rest, '/', 1), null::uuid, null::timestamptz, null::timestamptz, null::jsonb
    from inside where strpos(rest, '/') > 0
  )
  select *, updated_at as last_accessed_at from entries where strpos(lower(name), lower($3)) > 0
  order by ${order}, name limit $4 offset $5`

type Wanted = {
  prefix?: string
  search?: string
  limit?: number
  offset?: number
  sortBy?: { column?: string; order?: string }
}

export async function list(call: Call, ctx: Context, bucket: string): Promise<Answer> {
  const { prefix = '', search = '', limit = 100, offset = 0, sortBy } = (await fieldsOf(call)) as Wanted
  const folder = String(prefix).split('/').filter(Boolean).join('/')
  const column = SORTS.find((name) => name === sortBy?.column) ?? 'name'
  const order = `${column} ${sortBy?.order === 'desc' ? 'desc' : 'asc'}`
  const rows = await ctx.db.as(call.claims, (tx) =>
    tx.query(LIST(order), [bucket, folder && `${folder}/`, search, Math.min(limit, 1000), offset]),
  )
  return { status: 200, body: rows }
}
