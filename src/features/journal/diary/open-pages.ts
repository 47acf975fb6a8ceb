import { openOnes } from '@/core/data/long-words/open-ones'
import { openPage, type PageEditor } from './page-editor'

const pages = openOnes<PageEditor>()

/** The one editor of a day's page. */
export const pageOf = (userId: string, date: string): PageEditor =>
  pages.of(
    (page) => page.userId === userId && page.date === date,
    () => openPage(userId, date),
  )

export const showPage = pages.show
