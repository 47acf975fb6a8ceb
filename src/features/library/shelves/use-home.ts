import { useLoad } from '@/core/data/use-load'
import { loadMyNotes } from '../lines/notes-store'
import { loadFinishes, loadMoves } from '../moves-store'
import { loadSharedNiches } from './hint-store'
import { listOf, useLibrary } from './use-library'

/** What the library opens with, all asked for at once. Each part does without the others. */
export function useHome(uid: string) {
  const library = useLibrary(uid)
  const finishes = useLoad(
    uid && `library-finishes:${uid}`,
    () => loadFinishes(uid),
    ['library_events'],
    'library-finishes',
  )
  const moves = useLoad(uid && `library-moves:${uid}`, () => loadMoves(uid), ['library_events'], 'library-moves')
  const notes = useLoad(uid && `library-thoughts:${uid}`, () => loadMyNotes(uid), ['library_notes'], 'library-thoughts')
  const shared = useLoad(uid && `library-shared:${uid}`, loadSharedNiches)
  return {
    library,
    finished: listOf(finishes.data),
    finishes,
    moves: listOf(moves.data),
    notes: listOf(notes.data),
    shared: listOf(shared.data),
  }
}

export type Home = ReturnType<typeof useHome>
