/*
 * Looks up a day's editor by user and date, opening one if there is none, and answers from the
 * same list whether that day is busy.
 */
import { openOnes } from '@/core/data/long-words/open-ones'
import { tellKept } from '@/core/data/long-words/own-draft'
import { openPage, type PageEditor } from './page-editor'
import { knowBusy } from './unsaved-days'

const pages = openOnes<PageEditor>(tellKept)

// A day without an editor here counts as not busy, and asking doesn't open one.
knowBusy((userId, date) => pages.find((page) => page.userId === userId && page.date === date)?.isBusy() ?? false)

/** The one editor of a day's page. */
export const pageOf = (userId: string, date: string): PageEditor =>
  pages.of(
    (page) => page.userId === userId && page.date === date,
    () => openPage(userId, date),
  )

export const showPage = pages.show
