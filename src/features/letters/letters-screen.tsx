import { useState } from 'react'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { MailboxScreen } from './mailbox/mailbox-screen'
import { asTab, type LettersLink } from './mailbox/use-letters-link'
import { useDesk } from './use-desk'

/** A person's letters, and where new ones are written. */
export default function Letters() {
  const link = useParams<LettersLink>()
  const [tab, setTab] = useState(() => asTab(link.tab) ?? 'inbox')
  const { desk, sheets } = useDesk(useUserId(), () => setTab('transit'))
  return (
    <>
      <MailboxScreen link={link} tab={tab} onTab={setTab} desk={desk} />
      {sheets}
    </>
  )
}
