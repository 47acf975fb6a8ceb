import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'

/** Something that waits for a decision. */
export type QueueItem = {
  id: string
  kind: 'report' | 'held' | 'appeal'
  targetType: string
  targetId: string
  /** The appeal's own id. */
  appealId: string | null
  isCrisis: boolean
  reasons: string[]
  reports: number
  firstAt: string
  preview: string | null
  isGone: boolean
  authorId: string | null
  authorName: string | null
  /** Whose turn it is, where this person may not decide. */
  leftTo: string | null
}

/** What waits, crises first and then the oldest. */
export async function loadQueue(): Promise<Answer<QueueItem[]>> {
  const answer = await ask(backend.rpc('admin_queue'))
  return mapAnswer(answer, (rows) =>
    rows.map((row) => ({
      id: `${row.item_type}:${row.target_type}:${row.target_id}:${row.report_ids[0] ?? ''}`,
      kind: row.item_type as QueueItem['kind'],
      targetType: row.target_type,
      targetId: row.target_id,
      appealId: row.item_type === 'appeal' ? (row.report_ids[0] ?? null) : null,
      isCrisis: row.priority === 0,
      reasons: row.reasons,
      reports: row.reports,
      firstAt: row.first_at,
      preview: row.preview,
      isGone: row.gone,
      authorId: row.author_id,
      authorName: row.author_name,
      leftTo: row.left_to ?? null,
    })),
  )
}

type Told = { created_at: string }

/** One item with all that helps to decide. Its opening is written into the log. */
export type ReviewItem = {
  content: string | null
  /** Null: its row is gone. Its words and files may have been kept. */
  state: string | null
  files?: number
  author_id: string | null
  author_name: string | null
  author_username: string | null
  author_joined: string | null
  upheld: number
  /** Whether it was held, or its words are a worry, and nobody has looked yet. */
  held?: boolean
  restriction: string | null
  /** Whose turn it is, where this person may not decide. */
  left_to?: string | null
  /** Kept for the tipline, which wasn't told yet. */
  preserved?: boolean
  /** Kept for the tipline, which may know by now: nobody tells its author anything about it. */
  kept?: boolean
  /** A case for a child's sake is open about its author, who may hear of nothing. */
  child_case?: boolean
  reports: (Told & { id: string; reason: string; status: string; details: string | null; reporter: string | null })[]
  appeals: (Told & { id: string; body: string; status: string })[]
  history: (Told & { action: string; reason: string | null })[]
}

/** Null: it isn't for this person to decide. */
export async function openItem(type: string, id: string, why: string): Promise<Answer<ReviewItem | null>> {
  const answer = await ask(backend.rpc('admin_open_item', { _type: type, _id: id, _why: why }))
  if (answer.state === 'failed' && answer.message?.includes('staff:not_allowed')) return { state: 'ready', value: null }
  return mapAnswer(answer, (item) => item as never as ReviewItem)
}

/** `handled_by`: somebody else had answered already. `over`: what was decided holds no more, so that nobody was told it was kept. */
type Answered = { handled_by?: string; over?: boolean }

/** Answers somebody who asked for a second look. */
export async function answerAppeal(id: string, overturn: boolean): Promise<Answer<Answered>> {
  const answer = await surely(`appeal ${id}`, () =>
    ask(backend.rpc('admin_answer_appeal', { _appeal_id: id, _overturn: overturn })),
  )
  if (answer.state === 'ready') changed('reports')
  return mapAnswer(answer, (answered) => (answered ?? {}) as Answered)
}
