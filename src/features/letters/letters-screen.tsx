import { useState } from 'react'
import { loadAllInView } from '@/core/data/pages'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { MailboxScreen } from './mailbox/mailbox-screen'
import { asTab, type LettersLink } from './mailbox/use-letters-link'
import { useDesk } from './use-desk'

/** A person's letters, and where new ones are written. */
export default function Letters() {
  const link = useParams<LettersLink>()
  const [tab, setTab] = useState(() => asTab(link.tab) ?? 'inbox')
  const [isPosted, setPosted] = useState(false)
  const { desk, sheets } = useDesk(useUserId(), () => {
    setTab('transit')
    setPosted(true)
    void loadAllInView().finally(() => setPosted(false))
  })
  return (
    <>
      <MailboxScreen link={link} tab={tab} onTab={setTab} desk={desk} isPosted={isPosted} />
      {sheets}
    </>
  )
}
