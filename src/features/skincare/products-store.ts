import { cutText } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissing } from '@/core/data/missing'
import type { Database } from '@/core/data/schema.gen'
import { useLoad } from '@/core/data/use-load'
import { writeOver } from '@/core/data/write-over'
import { addOnce, updateOne } from '@/core/data/writes'
import { isId } from '@/core/ids'
import type { SkinProduct, TestSpotStatus } from './records'

const PLAIN = [
  'id',
  'name',
  'brand',
  'category',
  'actives',
  'opened_on',
  'pao_months',
  'expires_on',
  'patch_started_on',
  'patch_status',
  'note',
  'to_try',
  'photo_path',
  'archived_at',
] as const
const COLUMNS = [...PLAIN, 'ingredients'] as const

type Table = Database['public']['Tables']['skin_products']
type Row = Pick<Table['Row'], (typeof PLAIN)[number]> & { ingredients?: string | null }

const toProduct = (row: Row): SkinProduct => ({
  id: row.id,
  name: row.name,
  brand: row.brand,
  category: row.category,
  actives: row.actives,
  openedOn: row.opened_on,
  paoMonths: row.pao_months,
  expiresOn: row.expires_on,
  patchStartedOn: row.patch_started_on,
  patchStatus: row.patch_status as TestSpotStatus | null,
  note: row.note,
  toTry: row.to_try,
  ingredients: row.ingredients ?? null,
  photoPath: row.photo_path,
  archivedAt: row.archived_at,
})

/** What is on the shelf or to try, the newest first. */
export async function loadProducts(uid: string): Promise<Answer<SkinProduct[]>> {
  const rows = await ask<Row[]>(
    backend
      .from('skin_products')
      .select(COLUMNS.join())
      .eq('user_id', uid)
      .is('archived_at', null)
      .order('created_at', { ascending: false })
      .overrideTypes<Row[], { merge: false }>(),
  )
  return mapAnswer(rows, (found) => found.map(toProduct))
}

/** The same as all screens share it. */
export const useProducts = (uid: string) =>
  useLoad(uid ? `skin-products:${uid}` : null, () => loadProducts(uid), ['skin_products'], 'skin-products')

/** How many are finished. What was never more than a wish isn't. */
export async function countFinished(uid: string): Promise<Answer<number>> {
  let count = 0
  const answer = await ask(
    backend
      .from('skin_products')
      .select('id', { count: 'exact', head: true })
      .eq('user_id', uid)
      .eq('to_try', false)
      .not('archived_at', 'is', null)
      .then((found) => {
        count = found.count ?? 0
        return found
      }),
  )
  return mapAnswer(answer, () => count)
}

/** The finished ones, the newest first, without their ingredients: over the years they are many. */
export async function loadFinished(uid: string): Promise<Answer<SkinProduct[]>> {
  const rows = await ask<Row[]>(
    backend
      .from('skin_products')
      .select(PLAIN.join())
      .eq('user_id', uid)
      .eq('to_try', false)
      .not('archived_at', 'is', null)
      .order('created_at', { ascending: false })
      .overrideTypes<Row[], { merge: false }>(),
  )
  return mapAnswer(rows, (found) => found.map(toProduct))
}

/** Null: there is none, or no longer. */
export async function loadProduct(id: string): Promise<Answer<SkinProduct | null>> {
  if (!isId(id)) return { state: 'ready', value: null }
  const row = await ask<Row | null>(
    backend
      .from('skin_products')
      .select(COLUMNS.join())
      .eq('id', id)
      .maybeSingle()
      .overrideTypes<Row, { merge: false }>(),
  )
  return mapAnswer(row, (found) => found && toProduct(found))
}

/** What its form holds. */
export type ProductWords = Omit<SkinProduct, 'id' | 'photoPath' | 'archivedAt'>

const cleaned = (text: string | null, length: number) => cutText((text ?? '').trim(), length).trim() || null
const monthsOf = (months: number | null) =>
  months && months > 0 ? Math.min(60, Math.max(1, Math.round(months))) : null

/** The columns of the given words, and no others. */
function columnsOf(words: Partial<ProductWords>): Table['Update'] {
  const all: { [Field in keyof ProductWords]: (value: ProductWords[Field]) => Table['Update'] } = {
    name: (name) => ({ name: cleaned(name, 80) ?? 'Product' }),
    brand: (brand) => ({ brand: cleaned(brand, 60) }),
    category: (category) => ({ category }),
    actives: (actives) => ({ actives: [...new Set(actives)].slice(0, 16) }),
    openedOn: (day) => ({ opened_on: day }),
    paoMonths: (months) => ({ pao_months: monthsOf(months) }),
    expiresOn: (day) => ({ expires_on: day }),
    patchStartedOn: (day) => ({ patch_started_on: day }),
    patchStatus: (status) => ({ patch_status: status }),
    note: (note) => ({ note: cleaned(note, 500) }),
    toTry: (toTry) => ({ to_try: toTry }),
    ingredients: (text) => ({ ingredients: cleaned(text, 4000) }),
  }
  const fields = (Object.keys(all) as (keyof ProductWords)[]).filter((field) => words[field] !== undefined)
  return Object.assign({}, ...fields.map((field) => all[field](words[field] as never)))
}

/** Adds a product with the id of its form's draft. */
export async function addProduct(uid: string, id: string, words: ProductWords): Promise<Answer<SkinProduct>> {
  const row = { id, user_id: uid, ...columnsOf(words), name: cleaned(words.name, 80) ?? 'Product' }
  const added = await addOnce('skin_products', row, {
    tells: COLUMNS.filter((column) => column in row && column !== 'id'),
    back: COLUMNS,
  })
  return mapAnswer(added, toProduct)
}

/** Writes what was typed over the words that were `seen`, and nothing else. */
export const changeProduct = async (
  id: string,
  words: Partial<ProductWords>,
  seen: Partial<ProductWords>[],
): Promise<Answer<SkinProduct>> => {
  const asked = { seen: seen.map(columnsOf), back: COLUMNS, isMissing }
  return mapAnswer(await writeOver('skin_products', id, columnsOf(words), asked), toProduct)
}

/** Sets what a tap says, whatever stands there. */
export const setProduct = async (
  id: string,
  part: Partial<Pick<ProductWords, 'toTry' | 'patchStartedOn' | 'patchStatus'>>,
): Promise<Answer<SkinProduct>> =>
  mapAnswer(await updateOne('skin_products', id, columnsOf(part), { back: COLUMNS }), toProduct)

/** Puts a product with the finished ones, or back on the shelf. */
export const finishProduct = (id: string, finished: boolean): Promise<Answer<unknown>> =>
  updateOne('skin_products', id, { archived_at: finished ? new Date().toISOString() : null })
