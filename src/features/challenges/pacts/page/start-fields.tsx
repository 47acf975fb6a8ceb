import type { ReactNode } from 'react'
import { cutText } from '@/core/cut-text'
import { useLoad } from '@/core/data/use-load'
import { Chip } from '@/ui/notebook-kit'
import { Field, ScrollRow } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { loadDirectChats } from './direct-chats'
import type { StartForm } from './use-start-form'

export const MAX_ACTION = 120
const MAX_TITLE = 80

export const ActionBox = ({ form }: { form: StartForm }) => (
  <Field
    label="What you both do each day"
    placeholder="Like a walk before breakfast"
    maxLength={MAX_ACTION}
    value={form.action}
    onChangeText={(action) => form.write({ action: cutText(action, MAX_ACTION) })}
  />
)

export const TitleBox = ({ form }: { form: StartForm }) => (
  <Field
    label="Name of the pact"
    placeholder="Name it, like Morning pages"
    maxLength={MAX_TITLE}
    value={form.title}
    onChangeText={(title) => form.write({ title: cutText(title, MAX_TITLE) })}
  />
)

type ChoiceProps = {
  uid: string
  form: StartForm
  /** Above the chats, where there are any. */
  label?: ReactNode
  /** In place of them where there are none. */
  none?: ReactNode
  /** A second press takes the choice back. */
  canUnpick?: boolean
}

/** Whom one has a direct chat with. */
export function ChatChoice({ uid, form, label, none, canUnpick = false }: ChoiceProps) {
  const { data, failed, reload } = useLoad(`direct-chats:${uid}`, () => loadDirectChats(uid))
  if (failed && !data) return <LoadError compact title="Couldn't load your chats" onRetry={reload} />
  const chats = data?.state === 'ready' ? data.value : []
  if (chats.length === 0) return data && none
  return (
    <>
      {label}
      <ScrollRow edge={20} chosen={chats.findIndex(({ id }) => id === form.chat)}>
        {chats.map(({ id, label }) => (
          <Chip
            key={id}
            label={label}
            selected={id === form.chat}
            onPress={() => form.pick(canUnpick && id === form.chat ? null : id)}
          />
        ))}
      </ScrollRow>
    </>
  )
}
