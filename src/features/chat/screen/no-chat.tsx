import { useSyncExternalStore } from 'react'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, CardHead, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack } from '@/ui/screen-kit'
import { EmptyState, LoadError } from '@/ui/states'
import type { ChatComposer } from '../composer/use-composer'
import type { ChatKind } from '../thread/chat-message'

/** What somebody was writing when nothing could be said there any more. It can still be copied. */
export function LeftWords({ composer }: { composer: ChatComposer }) {
  const look = useNotebook()
  const words = useSyncExternalStore(composer.subscribe, composer.unsent.text, composer.unsent.text).trim()
  if (words === '') return null
  return (
    <Card>
      <CardHead title="You were writing" />
      <Text selectable style={face(look, 'regular', 15, { lineHeight: 22 })}>
        {words}
      </Text>
    </Card>
  )
}

type ClosedProps = { kind: ChatKind; title: string; composer: ChatComposer }

/** For whoever isn't in a chat, or no longer. */
export const ClosedChat = ({ kind, title, composer }: ClosedProps) => (
  <Page header={<PageHeader title={title} />}>
    <EmptyState
      icon="chatbubbles-outline"
      title="This chat isn't open to you"
      subtitle={
        kind === 'circle' ? "You aren't in this circle, or no longer." : "It isn't yours, or you have deleted it."
      }
      action={{ label: 'Go back', onPress: () => goBack('/') }}
    />
    <LeftWords composer={composer} />
  </Page>
)

/** Nothing is known of the chat, and the server didn't answer. */
export const UnknownChat = ({ title, onRetry }: { title: string; onRetry: () => unknown }) => (
  <Page header={<PageHeader title={title} />}>
    <LoadError title="Couldn't load this chat" onRetry={onRetry} />
  </Page>
)
