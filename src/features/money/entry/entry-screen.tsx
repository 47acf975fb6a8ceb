import { useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { dayWord } from '@/core/days'
import { isId } from '@/core/ids'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { KeptWords } from '@/ui/kept-words'
import { Card, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, LinkText, Soft } from '@/ui/screen-kit'
import { useCategories } from '../categories-store'
import { loadEntry } from '../entries-store'
import type { MoneyEntryRecord } from '../records'
import { EntryFields } from './entry-fields'
import { entryKey } from './use-entry-form'

const back = () => goBack('/money')

/** One entry of money: what was paid, for what, and its receipt. */
export default function EntryScreen() {
  const uid = useUserId()
  const today = useToday()
  const { id } = useParams<{ id?: string }>()
  const asked = id && isId(id) ? id : ''
  const load = useLoad(uid && asked ? `money-entry:${asked}` : null, () => loadEntry(asked), ['money_entries'], {
    name: `money-entry:${asked}`,
    keeps: (answer) => answer.state === 'ready' && answer.value !== null,
  })
  // Asked for at once: the fields below them wait for their room.
  const categories = useCategories(uid)
  // While it is being deleted it stays on the screen, which leaves with it.
  const [going, setGoing] = useState<MoneyEntryRecord | null>(null)
  const entry = going ?? (load.data?.state === 'ready' ? load.data.value : null)

  return (
    <Page
      header={
        <PageHeader
          title={entry?.kind === 'received' ? 'Received' : 'Spending'}
          eyebrow={entry ? dayWord(entry.localDate, today) : undefined}
          onBack={back}
        />
      }
      load={asked ? load : undefined}
      together
    >
      {entry ? (
        <EntryFields
          key={entry.id}
          uid={uid}
          entry={entry}
          categories={categories}
          today={today}
          onGoing={setGoing}
          onReload={load.reload}
        />
      ) : load.data?.state === 'missing' ? (
        <Card>
          <Soft text="Money isn't ready on your account yet. It'll appear here soon." />
        </Card>
      ) : (
        <>
          <Card>
            <Soft text="This entry isn't here anymore." />
            <LinkText label="Back to Money" onPress={back} style={{ marginTop: 12 }} />
          </Card>
          <KeptWords title="Your note" draft={entryKey(uid, asked)} field="note" />
        </>
      )}
    </Page>
  )
}
