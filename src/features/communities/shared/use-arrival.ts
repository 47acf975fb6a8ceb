import { useEffect } from 'react'
import { ask, mapAnswer } from '@/core/data/answer'
import { anyTable } from '@/core/data/backend'
import { changed, type TableName } from '@/core/data/changed'
import type { openDraft } from '@/core/data/form-draft'
import { useLoad } from '@/core/data/use-load'
import { printOf, type Tried } from './send-newest'

type Draft<T> = Pick<ReturnType<typeof openDraft<T & Tried>>, 'drop' | 'idFor'>

const isStored = async (table: TableName, id: string) =>
  mapAnswer(await ask<unknown>(anyTable(table).select('id').eq('id', id).maybeSingle()), (row) => row !== null)

/**
 * What was sent without an answer may have arrived. Opened again, its form is then empty: else the next words would be taken
 * for a change of those, and those withdrawn. `isIdle`: nothing is being sent, and no failure is told.
 */
export function useArrival<T extends object>(
  table: TableName,
  draft: Draft<T>,
  value: T & Tried,
  isIdle: boolean,
): void {
  const { tried, ...words } = value
  const row = isIdle && tried && tried.words === printOf(words) ? draft.idFor(`row ${tried.row}`) : null
  const load = useLoad(row && `arrived:${row}`, () => isStored(table, row ?? ''))
  const isThere = row !== null && load.data?.state === 'ready' && load.data.value
  const { drop } = draft
  useEffect(() => {
    if (!isThere) return
    void drop()
    changed(table)
  }, [isThere, drop, table])
}
