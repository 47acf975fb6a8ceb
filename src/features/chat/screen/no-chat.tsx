import { PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack } from '@/ui/screen-kit'
import { EmptyState, LoadError } from '@/ui/states'
import type { ChatKind } from '../thread/chat-message'

/** For whoever isn't in a chat, or no longer. */
export const ClosedChat = ({ kind, title }: { kind: ChatKind; title: string }) => (
  <Page header={<PageHeader title={title} />}>
    <EmptyState
      icon="chatbubbles-outline"
      title="This chat isn't open to you"
      subtitle={
        kind === 'circle' ? "You aren't in this circle, or no longer." : "It isn't yours, or you have deleted it."
      }
      action={{ label: 'Go back', onPress: () => goBack('/') }}
    />
  </Page>
)

/** Nothing is known of the chat, and the server didn't answer. */
export const UnknownChat = ({ title, onRetry }: { title: string; onRetry: () => unknown }) => (
  <Page header={<PageHeader title={title} />}>
    <LoadError title="Couldn't load this chat" onRetry={onRetry} />
  </Page>
)
