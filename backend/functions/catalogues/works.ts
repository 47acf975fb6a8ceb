/** One work of a catalogue. Its number is its id there, and stands in the address of its cover. */
export type Work = {
  id: number
  kind: 'book' | 'anime' | 'manga' | 'film' | 'series' | 'podcast' | 'album' | 'page'
  title: string
  creator: string
  /**
   * Not always four digits: Letters from a Stoic has 65, and years before our era are negative, as
   * -500 for Go.
   */
  year: number
  /** Pages, episodes or chapters. */
  total?: number
  /** What it is called elsewhere. */
  alt?: string
}

/**
 * The optional ones go by position, so a row with another title has to give its total as well.
 */
type Row = [title: string, creator: string, year: number, total?: number, alt?: string]

/**
 * The order here makes the ids. A new row belongs at the end of its list and a new kind after the
 * last one; anywhere else, the works behind it get other numbers, and with them other cover
 * addresses and other drawings.
 */
const ROWS: Record<Work['kind'], Row[]> = {
  book: [
    ['Middlemarch', 'George Eliot', 1871, 880],
    ['The Secret Garden', 'Frances Hodgson Burnett', 1911, 331],
    ['Meditations', 'Marcus Aurelius', 180, 254],
    ['Jane Eyre', 'Charlotte Brontë', 1847, 532],
    ['Walden', 'Henry David Thoreau', 1854, 352],
    ['Leaves of Grass', 'Walt Whitman', 1855, 145],
    ['The Yellow Wallpaper', 'Charlotte Perkins Gilman', 1892, 80],
    ['The Wind in the Willows', 'Kenneth Grahame', 1908, 256],
    ['Letters from a Stoic', 'Seneca', 65, 254],
    ['Goblin Market', 'Christina Rossetti', 1862, 96],
    ['Persuasion', 'Jane Austen', 1817, 249],
    ['The Book of Tea', 'Kakuzo Okakura', 1906, 160],
  ],
  anime: [
    ['Lanterns on the Slow River', 'Studio Kawabe', 2021, 12, 'Yukkuri Gawa no Andon'],
    ['Night Train to the Sea', 'Paper Crane Works', 2018, 24, 'Umi e no Yakousha'],
    ['The Apprentice of Clouds', 'Studio Kawabe', 2023, 13, 'Kumo no Deshi'],
  ],
  manga: [
    ['A Cat Keeps the Shop', 'Mio Hanada', 2019, 64, 'Neko no Mise'],
    ['Nine Bowls of Soup', 'Ren Aoyama', 2015, 41, 'Shiru Kyuu Hai'],
  ],
  film: [
    ['The Lighthouse Keeper’s Map', 'Ada Lindqvist', 2016],
    ['Two Weeks in October', 'Tomas Ferrer', 2022],
    ['Salt and Paper', 'Noor Haddad', 2019],
    ['The Long Way Down to Breakfast', 'Iris Okafor', 2011],
  ],
  series: [
    ['Harbour Street, Season 1', 'Harbour Street', 2020, 8],
    ['The Quiet Hours, Season 2', 'The Quiet Hours', 2023, 10],
  ],
  podcast: [
    ['Small Repairs', 'Jonas Weber', 2021, 112],
    ['The Soil Beneath', 'Leila Marsh', 2022, 48],
  ],
  album: [
    ['Songs for a Kitchen', 'Marta Vale', 2017],
    ['Low Tide / High Tide', 'The Evening Ferry', 2020],
    ['Rooms (Acoustic)', 'Ilya North', 2014],
  ],
  page: [
    ['Chess', 'Board game for two players', 1475],
    ['The Great Wave off Kanagawa', 'Woodblock print by Hokusai', 1831],
    ['Go (game)', 'Abstract strategy board game', -500],
    ['Association football', 'Team sport played with a ball', 1863],
    ['Stoicism', 'Philosophical system', -300],
  ],
}

/**
 * Shelf is the place of the kind in ROWS, and place that of the row in its list: Middlemarch is
 * 100001, The Secret Garden 100008, and Salt and Paper, third on shelf 3, is 103015. Up to 143
 * rows fit before a list reaches the numbers of the next shelf.
 */
export const WORKS: readonly Work[] = Object.entries(ROWS).flatMap(([kind, rows], shelf) =>
  rows.map(([title, creator, year, total, alt], place) => ({
    id: 100_001 + shelf * 1000 + place * 7,
    kind: kind as Work['kind'],
    title,
    creator,
    year,
    total,
    alt,
  })),
)

/** The music catalogue numbers its works so. */
export const albumId = ({ id }: Work) => `c0ffee00-0000-4000-8000-000000${id}`

/** Where a work's cover lies, at its catalogue's own address. */
export function coverOf(work: Work): string {
  // Whatever the form of the address, the id has to stand in it, because `catalogue` finds the
  // work for a cover by that alone.
  if (work.kind === 'book') return `https://covers.openlibrary.org/b/id/${work.id}-M.jpg`
  // Six zeros and the six digits of the id fill the last group of a UUID, which has twelve; an id
  // of another length would break the form.
  if (work.kind === 'album') return `https://coverartarchive.org/release-group/${albumId(work)}/front-250`
  if (work.kind === 'page')
    return `https://thumb.wikimedia.org/wikipedia/commons/thumb/${work.id}.jpg/500px-${work.id}.jpg`
  // The kind itself is the name of the folder.
  if (work.kind === 'anime' || work.kind === 'manga')
    return `https://cdn.myanimelist.net/images/${work.kind}/${work.id}.jpg`
  // Left for films, series and podcasts. `films` replaces the `300x300bb` in it to offer a smaller
  // size, so the two have to change together.
  return `https://is1-ssl.mzstatic.com/image/thumb/${work.id}/300x300bb.jpg`
}
