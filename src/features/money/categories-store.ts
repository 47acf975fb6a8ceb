import { cutText } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissingSchema } from '@/core/data/missing-growth'
import { useLoad } from '@/core/data/use-load'
import { addOnce, updateOne } from '@/core/data/writes'
import type { MoneyCategory } from './categories'

const TAG = '🏷️'

/** A person's own categories, also those that were put away: they still name entries. */
export async function loadCategories(uid: string): Promise<Answer<MoneyCategory[]>> {
  const rows = await ask(
    backend
      .from('money_categories')
      .select('id, name, emoji, archived_at')
      .eq('user_id', uid)
      .order('sort_order')
      .order('created_at'),
    isMissingSchema,
  )
  return mapAnswer(rows, (own) =>
    own.map(({ id, name, emoji, archived_at }) => ({
      key: id,
      label: name,
      emoji: emoji || TAG,
      custom: true,
      archived: archived_at !== null,
    })),
  )
}

/** `id` was made with the form. The same words sent again are one category, others are another. */
export async function addCategory(
  uid: string,
  { id, name, emoji }: { id: string; name: string; emoji: string | null },
): Promise<Answer<MoneyCategory>> {
  const label = cutText(name.trim(), 40).trim()
  const added = await addOnce(
    'money_categories',
    { id, user_id: uid, name: label, emoji: emoji || null },
    { tells: ['name', 'emoji'], back: ['id'], isMissing: isMissingSchema },
  )
  return mapAnswer(added, (row) => ({ key: row.id, label, emoji: emoji || TAG, custom: true, archived: false }))
}

export const setCategoryArchived = (id: string, archived: boolean): Promise<Answer<unknown>> =>
  updateOne('money_categories', id, { archived_at: archived ? new Date().toISOString() : null })

/** The categories as every screen of money shares them. */
export const useCategories = (uid: string) =>
  useLoad(`money-categories:${uid}`, () => loadCategories(uid), ['money_categories'], 'money-categories')
