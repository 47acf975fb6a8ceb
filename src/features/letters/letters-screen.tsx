import { useNavigation } from 'expo-router'
import { useState } from 'react'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { MailboxScreen } from './mailbox/mailbox-screen'
import { asTab, type LettersLink } from './mailbox/use-letters-link'
import { useDesk } from './use-desk'

/** A person's letters, and where new ones are written. */
export default function Letters() {
  const link = useParams<LettersLink>()
  const screen = useNavigation<{ setParams: (params: LettersLink) => void }>()
  const [tab, setTab] = useState(() => asTab(link.tab) ?? 'inbox')
  const show = (next: typeof tab) => {
    setTab(next)
    // Else a notification that names that tab would seem to be followed already.
    if (link.tab && link.tab !== next) screen.setParams({ tab: undefined })
  }
  const { desk, sheets } = useDesk(useUserId(), () => show('transit'))
  return (
    <>
      <MailboxScreen link={link} tab={tab} onTab={show} desk={desk} />
      {sheets}
    </>
  )
}
