import { type Answer, ask, failed, mapAnswer, type Response } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { missingTest, noteOnce } from '@/core/data/missing'
import { updateOne } from '@/core/data/writes'

/** A circle of people who began the same program in the same week as one of the person's plans. */
export type SuggestedCohort = {
  planId: string
  templateId: string
  weekStart: string
  circleId: string
  circleName: string
}

/** A team goal that is open to new people. */
export type OpenVision = {
  id: string
  title: string
  category: string
  targetDate: string | null
  description: string
}

/** The sentence of a failure is there to be shown; without one the server lacks the feature, and it hides. */
export type GrowthResult<T> = { ok: true; value: T } | { ok: false; message: string | null }

const isMissing = missingTest(
  ['42883', 'PGRST202', '42703', 'PGRST204', '42P01', 'PGRST205'],
  ['does not exist', 'schema cache', 'could not find the'],
)

async function askGrowth<T>(request: Response<T>): Promise<Answer<T>> {
  const answer = await ask(request, isMissing)
  if (answer.state === 'missing') {
    noteOnce(
      'cohorts-156',
      '[growth] program cohorts and looking for members are not in the database yet (156), they stay hidden',
    )
  }
  return answer
}

const PROGRAMS: Record<string, string> = {
  '30-day-fitness': '30 day foundation',
  '75-hard': '75 Hard',
  'mindful-month': 'Mindful month',
  'nano-writing': '30 day writer',
  'learning-sprint': 'Learning sprint',
  '90-day-business': '90 day builder',
}

/** What the program of a plan's template is called. */
export function programName(templateId: string): string {
  if (Object.hasOwn(PROGRAMS, templateId)) return PROGRAMS[templateId] ?? ''
  const words = templateId.replace(/[-_]+/g, ' ').trim()
  return words ? words.charAt(0).toUpperCase() + words.slice(1) : 'this program'
}

export async function loadSuggestedCohorts(): Promise<Answer<SuggestedCohort[]>> {
  const found = await askGrowth(backend.rpc('suggested_cohorts'))
  if (found.state !== 'ready') return found
  const value = found.value.map((row) => ({
    planId: row.plan_id,
    templateId: row.template_id,
    weekStart: row.week_start,
    circleId: row.circle_id,
    circleName: row.circle_name || 'Cohort circle',
  }))
  return { state: 'ready', value }
}

/** The person's own cohort circle of a program and week, or null. */
export async function loadMyCohort(templateId: string, weekStart: string): Promise<Answer<string | null>> {
  const found = await askGrowth(
    backend
      .from('program_cohorts')
      .select('circle_id, seq')
      .match({ template_id: templateId, week_start: weekStart })
      .order('seq')
      .limit(1),
  )
  return mapAnswer(found, (value) => value[0]?.circle_id ?? null)
}

const NOT_JOINED = "Couldn't join. Check your connection and try again."

/** Enters the cohort of a plan's program and week, which begins with the first one, and answers its circle. */
export async function joinCohort(planId: string): Promise<GrowthResult<string>> {
  let code: string | null | undefined
  const request = () =>
    backend.rpc('join_program_cohort', { _plan_id: planId }).then((answer) => {
      code = answer.error?.code
      return answer
    })
  const answer = await surely(`cohort ${planId}`, () => askGrowth<string | null>(request()))
  if (answer.state === 'ready' && answer.value) {
    changed('program_cohorts', 'circles', 'circle_members')
    return { ok: true, value: answer.value }
  }
  if (answer.state === 'missing') return { ok: false, message: null }
  const why = answer.state === 'failed' ? answer.message.toLowerCase() : ''
  if (why.includes('restricted:')) {
    const message = 'Joining circles is paused on your account for now. Your plan still works as before.'
    return { ok: false, message }
  }
  if (why.includes('cohort:limit')) {
    const message = 'You look after two circles of programs already. When one of them is over, you can begin another.'
    return { ok: false, message }
  }
  if (code === '42501') return { ok: false, message: 'Only people in this plan can join its cohort.' }
  if (code === '22023') return { ok: false, message: 'This plan has no cohort to join right now.' }
  return { ok: false, message: NOT_JOINED }
}

/** Team goals that Discover marks as open to new people. */
export async function loadOpenVisions(): Promise<Answer<OpenVision[]>> {
  const found = await askGrowth(backend.rpc('visions_looking_for_members'))
  if (found.state !== 'ready') return found
  const value = found.value.map(({ id, title, category, target_date: targetDate, description }) => ({
    id,
    title,
    category: category ?? 'custom',
    targetDate,
    description: description ?? '',
  }))
  return { state: 'ready', value }
}

/** Whether a team goal says that it is open to new people. */
export async function loadLookingForMembers(visionId: string): Promise<Answer<boolean>> {
  const read = backend.from('team_visions').select('looking_for_members').eq('id', visionId).maybeSingle()
  const found = await askGrowth(read)
  if (found.state !== 'ready') return found
  return found.value ? { state: 'ready', value: found.value.looking_for_members } : failed('gone')
}

export async function setLookingForMembers(visionId: string, on: boolean): Promise<GrowthResult<boolean>> {
  const saved = await updateOne('team_visions', visionId, { looking_for_members: on }, { isMissing })
  if (saved.state === 'ready') return { ok: true, value: on }
  if (saved.state === 'missing') return { ok: false, message: null }
  if (saved.why === 'gone') return { ok: false, message: 'Only the owner or a co-lead can change this.' }
  return { ok: false, message: "Couldn't save that. Check your connection and try again." }
}
