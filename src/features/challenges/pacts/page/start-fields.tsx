import type { ReactNode } from 'react'
import { cutText } from '@/core/cut-text'
import { Skeleton } from '@/ui/motion/press'
import { Chip } from '@/ui/notebook-kit'
import { Field, ScrollRow } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import type { DirectChats } from './direct-chats'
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
  chats: DirectChats
  form: StartForm
  /** Above the chats, where there are any. */
  label?: ReactNode
  /** In place of them where there are none. */
  none?: ReactNode
  /** A second press takes the choice back. */
  canUnpick?: boolean
}

/** Whom one has a direct chat with. */
export function ChatChoice({ chats, form, label, none, canUnpick = false }: ChoiceProps) {
  const { all, chosen, failed, reload } = chats
  if (failed) return <LoadError compact title="Couldn't load your chats" onRetry={reload} />
  if (!all) return chosen === undefined && <Skeleton width={110} height={34} radius={17} />
  if (all.length === 0) return none
  return (
    <>
      {label}
      <ScrollRow edge={20} chosen={all.findIndex(({ id }) => id === chosen?.id)}>
        {all.map(({ id, label }) => (
          <Chip
            key={id}
            label={label}
            selected={id === chosen?.id}
            onPress={() => form.pick(canUnpick && id === chosen?.id ? null : id)}
          />
        ))}
      </ScrollRow>
    </>
  )
}
