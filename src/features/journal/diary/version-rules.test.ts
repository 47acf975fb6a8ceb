/*
 * Checks that a draft with the same words as the page counts as `stored`, also with white space at
 * its line ends.
 */
import { htmlToText, textToHtml } from '@/core/day/diary-text'
import { type DiaryDraft, numbersAsText } from '../page-store'
import { markOfPage, placeDraft } from './version-rules'

test.each(['one\ntwo', 'one \ntwo\t\n'])('a draft of what the server has is known as stored: %j', (text) => {
  const numbers = numbersAsText(null)
  const mark = markOfPage({ text, mood: null, numbers })
  const page = { text: htmlToText(textToHtml(text)), mood: null, numbers, mark, updatedAt: '2026-12-29T10:00:00Z' }
  // It has no photos or replies, which would make the answer `add`.
  const draft: DiaryDraft = { text, mood: null, metrics: numbers, at: '2026-12-29T09:59:59Z', from: [mark] }
  expect(placeDraft(draft, page)).toBe('stored')
})
