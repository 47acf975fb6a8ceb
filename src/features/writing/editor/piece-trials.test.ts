/*
 * Plays trials in which one person has the same essay open on two phones, and checks what the
 * server holds at the end. `begin` stores a piece that circles can read and notes it in `games`.
 * `load` gives a phone its handles: opening, typing, saving, settling two versions, and extra
 * presses. Those presses write to the piece and to the shared `games` entry, and `check` compares
 * that entry with the stored row.
 */
import { playAll, trialsMs } from '@/core/data/long-words/two-phones'
import { uuidv4 } from '@/core/ids'
import { operate, type Person } from '../../../../backend/testing'

jest.mock('@/platform/app-state', () => ({ onAppState: () => () => {}, isInFront: () => true }))
// A phone has one window. Here all share the locks of one browser, and an app that was ended would hold them for ever.
jest.mock('@/platform/tabs', () => ({
  // A step runs as soon as it is asked for, so no lock of this mock makes one phone wait for the
  // other.
  tabName: async () => '',
  inTurnWithTabs: (_: string, step: () => unknown) => step(),
}))

const KINDS = ['poem', 'story', 'letter'] as const
const MOODS = ['calm', 'happy', 'sad'] as const

/** A piece that a circle reads, and what each phone has chosen of it last: one the kind, the other one the mood. */
type Game = { id: string; kind: string; mood: string | null; isClosed: boolean }
/**
 * Keyed by the person, so both phones of a trial write to the same entry.
 */
const games = new Map<string, Game>()

const stored = async ({ id }: Person) => {
  const rows = await operate<{ body: string; kind: string; mood: string | null; published_at: string | null }>(
    'select body, kind, mood, published_at from writing_pieces where user_id = $1',
    [id],
  )
  return rows[0]
}

function load(me: Person, phone: string) {
  const { pieceOf, showPiece }: typeof import('./open-pieces') = require('./open-pieces')
  const { draftsUnder }: typeof import('@/core/data/long-words/own-draft') = require('@/core/data/long-words/own-draft')
  const { writingDraftKey }: typeof import('../drafts') = require('../drafts')
  const game = games.get(me.id) as Game

  const show = () => {
    const piece = pieceOf(me.id, game.id, 'essay')
    const close = showPiece(piece)
    // A value outside the list has index -1 and so leads to the first entry: 'essay' gives 'poem',
    // null gives 'calm'. After 'sad', (2 + 1) % 3 is 0, so it starts over at 'calm'.
    const next = <T>(all: readonly T[], now: unknown) => all[(all.indexOf(now as T) + 1) % all.length] as T
    const choose = () => {
      const { kind, mood } = piece.state()
      // Each field is chosen on one phone alone. So there is one right value at the end, whichever
      // phone's save arrives last.
      if (phone === 'a') game.kind = next(KINDS, kind)
      else game.mood = next(MOODS, mood)
      piece.edit(phone === 'a' ? { kind: game.kind as 'poem' } : { mood: game.mood })
    }
    const shut = async () => {
      await piece.makePrivate()
      // The press also resolves where it failed, so the screen decides: a promise counts once it
      // shows 'private'. Nothing here sets it back, as neither phone shares the piece again.
      if (piece.state().visibility === 'private') game.isClosed = true
    }
    return {
      isReady: () => piece.state().status === 'ready',
      load: piece.load,
      text: piece.body,
      type: piece.typeBody,
      isOpen: () => piece.state().other !== null,
      other: () => piece.state().other?.body ?? '',
      takeMine: piece.keepMine,
      save: () => piece.save(),
      more: phone === 'a' ? [choose] : [choose, shut],
      close,
    }
  }
  return { show, kept: () => draftsUnder(writingDraftKey(me.id, '')) }
}

jest.setTimeout(trialsMs())

test('on two phones, over bad lines, no word of a piece gets lost, and none lets others read it', async () => {
  const faults = await playAll({
    async begin(me) {
      const game = { id: uuidv4(), kind: 'essay', mood: null, isClosed: false }
      games.set(me.id, game)
      await operate(
        `insert into writing_pieces (id, user_id, kind, body, local_date, visibility, published_at)
        values ($1, $2, 'essay', 'Begun.', '2026-03-01', 'circles', now())`,
        [game.id, me.id],
      )
    },
    load,
    stored: async (me) => (await stored(me))?.body,
    async check(me) {
      const { kind, mood, isClosed } = games.get(me.id) as Game
      const row = await stored(me)
      // Each entry is a fault, so an empty list passes. A row that is gone counts as one too,
      // since undefined equals neither the kind nor a null mood.
      return [
        ...(row?.kind === kind ? [] : [`kind: ${row?.kind}, not ${kind}`]),
        ...(row?.mood === mood ? [] : [`mood: ${row?.mood}, not ${mood}`]),
        ...(isClosed && row?.published_at ? ['others read it again'] : []),
      ]
    },
  })
  expect(faults).toEqual([])
})
