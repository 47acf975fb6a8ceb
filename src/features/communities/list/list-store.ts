import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { type CommunityList, loadCommunities, loadPrefs, supportReady } from '../community-store'
import type { Community } from '../types'
import { isUnder16 } from './under-16'

export type ListPage = {
  list: CommunityList
  niches: ReadonlySet<string>
  supportOk: boolean
  isUnder16: boolean
}

/** Everything that the list shows. Only the communities themselves must be there; what else fails stays as it is `shown`. */
export async function loadListPage(uid: string, shown: () => ListPage | null): Promise<Answer<ListPage>> {
  const [list, niches, prefs, young] = await Promise.all([
    loadCommunities(uid, () => shown()?.list ?? null),
    ask(backend.rpc('my_niches')),
    loadPrefs(uid),
    isUnder16(uid),
  ])
  return mapAnswer(list, (value) => ({
    list: value,
    niches:
      niches.state === 'ready'
        ? new Set(niches.value.map((niche) => niche.toLowerCase()))
        : (shown()?.niches ?? new Set()),
    supportOk: prefs.state === 'ready' ? supportReady(prefs.value) : (shown()?.supportOk ?? false),
    isUnder16: young,
  }))
}

export type NewCommunity = Pick<Community, 'slug' | 'name' | 'about' | 'kind'> & { niche: string }

/** For staff. A short name is "taken" also by what an answer that got lost has made: then it is the person's own. */
export async function createCommunity(uid: string, made: NewCommunity): Promise<Answer<unknown>> {
  const { slug, name, about, kind, niche } = made
  const words = { _slug: slug, _name: name.trim(), _about: about.trim(), _kind: kind, _niche: niche || undefined }
  const answer = await surely(`community ${slug}`, () => ask(backend.rpc('create_community', words)))
  if (answer.state === 'failed' && answer.why === 'taken') {
    const mine = backend
      .from('communities')
      .select('id, community_members!inner(user_id)')
      .match({ slug, name: name.trim(), about: about.trim(), kind })
      .match({ 'community_members.user_id': uid, 'community_members.role': 'owner' })
      .maybeSingle()
    const found = await ask(mine)
    if (found.state !== 'ready' || !found.value) return answer
  } else if (answer.state !== 'ready') return answer
  changed('communities')
  return { state: 'ready', value: null }
}
