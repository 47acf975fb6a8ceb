/*
 * Holds the data of the credits screen: the works of others in sections, the names of the
 * packages, and the licence text they share. The screen draws sections and credits in the order
 * they stand here, and drops a section whose usedAt path the app doesn't have. The section for
 * cities has to pass two gates: FAITH_ENABLED decides when this module loads whether it is in the
 * list, and its path is checked like the others. PACKAGES is read from the dependencies in
 * package.json, so a new one shows up by itself, while development dependencies are not listed.
 */
import { FAITH_ENABLED } from '@/core/switches'
import { dependencies } from '../../../../../package.json'

/**
 * One work and its terms. The name is also the key of its entry on the screen, so it must not
 * occur twice in a section. The terms belong in the line, since that is always shown, whereas a
 * credit without a link simply has no link under it. The link's label is both the visible text
 * and, after "Open", what a screen reader says, so it should name the page it leads to.
 */
export type Credit = { name: string; line: string; link?: { label: string; url: string } }

/**
 * Becomes one card on the screen.
 */
type Section = {
  /**
   * Heads the card and is its key as well, so no two sections may share a title.
   */
  title: string
  /**
   * The first one stands right under the title, and each later one gets a dividing line above it.
   */
  credits: Credit[]
  /** The screen that uses these works: before it is there, there is nobody to thank. */
  usedAt?: string
}

/** The works of other people that the app is made with, and the terms of each. Software stands below. */
export const CREDITS: Section[] = [
  {
    title: 'Emoji',
    credits: [
      {
        name: 'Noto Emoji',
        line: "Google's drawings, taken apart and set in motion for Wendlow. Apache License 2.0.",
        link: { label: 'Noto Emoji', url: 'https://github.com/googlefonts/noto-emoji' },
      },
      {
        name: 'Emojibase',
        line: "Miles Johnson's lists of emoji names and search words, built on Unicode's emoji data. MIT License and Unicode License.",
        link: { label: 'Emojibase', url: 'https://emojibase.dev' },
      },
    ],
  },
  {
    title: 'Type and icons',
    credits: [
      {
        name: 'Bricolage Grotesque',
        line: 'The typeface of every word in Wendlow, by Mathieu Triay. SIL Open Font License 1.1.',
        link: { label: 'SIL Open Font License', url: 'https://openfontlicense.org' },
      },
      {
        name: 'Ionicons',
        line: 'The icons, by the Ionic team. MIT License.',
        link: { label: 'Ionicons', url: 'https://ionic.io/ionicons' },
      },
    ],
  },
  {
    title: 'What the library looks up',
    usedAt: '/library',
    credits: [
      {
        name: 'Open Library',
        line: 'Books, poetry and audiobooks, from the open catalogue of the Internet Archive.',
        link: { label: 'Open Library', url: 'https://openlibrary.org' },
      },
      {
        name: 'MyAnimeList',
        line: 'Anime and manga, asked through the open Tenrai API.',
        link: { label: 'Tenrai', url: 'https://tenrai.org' },
      },
      {
        name: 'iTunes Search',
        line: "Films, series and podcasts, from Apple's public search.",
        link: { label: 'Apple', url: 'https://www.apple.com/itunes' },
      },
      {
        name: 'MusicBrainz',
        line: 'Music, from the open encyclopedia of recordings. Its data is in the public domain (CC0).',
        link: { label: 'MusicBrainz', url: 'https://musicbrainz.org' },
      },
      {
        name: 'Wikipedia',
        line: 'Everything else, written by its volunteers. Text under CC BY-SA 4.0.',
        link: { label: 'CC BY-SA 4.0', url: 'https://creativecommons.org/licenses/by-sa/4.0/' },
      },
    ],
  },
  {
    title: 'Maps',
    usedAt: '/walks',
    credits: [
      {
        name: 'OpenStreetMap',
        line: 'The map under your walks. Map data © OpenStreetMap contributors, under the Open Database License.',
        link: { label: 'Copyright of OpenStreetMap', url: 'https://www.openstreetmap.org/copyright' },
      },
    ],
  },
  {
    title: 'Food',
    usedAt: '/food',
    credits: [
      {
        name: 'Open Food Facts',
        line: 'The packaged foods and their figures, under the Open Database License. Product photos under CC BY-SA.',
        link: { label: 'Terms of Open Food Facts', url: 'https://world.openfoodfacts.org/terms-of-use' },
      },
    ],
  },
  {
    title: 'Workouts',
    usedAt: '/activity',
    credits: [
      {
        name: 'Free Exercise DB',
        line: 'The exercise pictures and how-to steps, released into the public domain (Unlicense).',
        link: { label: 'Free Exercise DB', url: 'https://github.com/yuhonas/free-exercise-db' },
      },
    ],
  },
  // Times are worked out for these cities only where a build has faith.
  ...(FAITH_ENABLED
    ? [
        {
          title: 'Cities',
          usedAt: '/faith',
          credits: [
            {
              name: 'GeoNames',
              line: 'Where the cities for prayer times lie, under CC BY 4.0.',
              link: { label: 'GeoNames', url: 'https://www.geonames.org' },
            },
          ],
        },
      ]
    : []),
]

/** Every package that the app is built on. */
export const PACKAGES = Object.keys(dependencies)

/**
 * Shown once for all of PACKAGES, which holds only while every one of them is under this licence:
 * the test beside this file reads each package's own package.json and fails where the licence
 * doesn't start with MIT. The line breaks are part of the string and appear on the screen, so
 * wrapping the long paragraphs here would break them there too.
 */
export const MIT = `Permission is hereby granted, free of charge, to any person obtaining a copy of this software and associated documentation files (the "Software"), to deal in the Software without restriction, including without limitation the rights to use, copy, modify, merge, publish, distribute, sublicense, and/or sell copies of the Software, and to permit persons to whom the Software is furnished to do so, subject to the following conditions:

The above copyright notice and this permission notice shall be included in all copies or substantial portions of the Software.

THE SOFTWARE IS PROVIDED "AS IS", WITHOUT WARRANTY OF ANY KIND, EXPRESS OR IMPLIED, INCLUDING BUT NOT LIMITED TO THE WARRANTIES OF MERCHANTABILITY, FITNESS FOR A PARTICULAR PURPOSE AND NONINFRINGEMENT. IN NO EVENT SHALL THE AUTHORS OR COPYRIGHT HOLDERS BE LIABLE FOR ANY CLAIM, DAMAGES OR OTHER LIABILITY, WHETHER IN AN ACTION OF CONTRACT, TORT OR OTHERWISE, ARISING FROM, OUT OF OR IN CONNECTION WITH THE SOFTWARE OR THE USE OR OTHER DEALINGS IN THE SOFTWARE.`
