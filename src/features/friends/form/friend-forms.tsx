import { type Href, router } from 'expo-router'
import type { ReactNode } from 'react'
import { useChanges } from '@/core/data/use-changes'
import { useDraft } from '@/core/data/use-draft'
import { warn } from '@/ui/haptics'
import { Card, PageHeader, PrintedButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, OtherVersion, useAction } from '@/ui/screen-kit'
import { pageKey } from '../draft-keys'
import { EMPTY_INPUT, type FriendInput, type FriendPage, inputProblem, toInput } from '../friend-rules'
import { addFriend, changeFriend } from '../friends-store'
import { FriendFields } from './friend-fields'

const NOT_SAVED = "Couldn't save. Your words are still here. Try again."

type FormProps = {
  title: string
  button: string
  value: FriendInput
  /** What the phone kept of an earlier visit has been looked for. */
  ready: boolean
  back: string
  action: ReturnType<typeof useAction>
  onChange: (part: Partial<FriendInput>) => void
  onSave: () => void
  /** Stands below the fields. */
  children?: ReactNode
}

function Form({ title, button, value, ready, back, action, onChange, onSave, children }: FormProps) {
  const save = () => {
    const problem = inputProblem(value)
    if (!problem) return onSave()
    warn()
    action.say(problem)
  }
  return (
    <Page
      header={<PageHeader title={title} onBack={() => goBack(back)} />}
      error={action.error}
      foot={<PrintedButton label={button} loading={action.busy !== null} disabled={!ready} onPress={save} />}
    >
      <Card>
        <FriendFields
          value={value}
          editable={ready && action.busy === null}
          onChange={(part) => {
            action.say(null)
            onChange(part)
          }}
        />
      </Card>
      {children}
    </Page>
  )
}

export function NewFriend({ uid }: { uid: string }) {
  const key = `wendlow:friends:draft:${uid}:new`
  const { value, ready, change, save: saveDraft } = useDraft(key, EMPTY_INPUT, 'friend_pages.client_id', null)
  const action = useAction({ form: key })
  const save = async () => {
    let made = ''
    const write = async () => {
      const added = await saveDraft((words, id) => addFriend(uid, words, id))
      if (added.state === 'ready') made = added.value
      return added
    }
    await action.run('save', write, {
      failed: NOT_SAVED,
      leave: () => router.replace(`/friend/${made}` as Href),
    })
  }
  return (
    <Form
      title="Add a friend"
      button="Add to my book"
      back="/friends"
      {...{ value, ready, action }}
      onChange={change}
      onSave={() => void save()}
    />
  )
}

const SAYS = {
  name: true,
  nickname: 'Nickname',
  how_met: 'How you met',
  met_year: 'The year you met',
  birthday_day: 'Birthday, the day',
  birthday_month: 'Birthday, the month',
  birthday_year: 'Birthday, the year',
  phone: 'Phone',
} as const

export function StoredFriend({ uid, page }: { uid: string; page: FriendPage }) {
  const key = pageKey(uid, page.id)
  const form = useChanges(key, toInput(page))
  const action = useAction({ form: key })
  const back = `/friend/${page.id}`
  const save = () =>
    action.run('save', () => form.save((changes, seen) => changeFriend(page.id, changes, seen)), {
      failed: { gone: 'This page is no longer in your book.', otherwise: NOT_SAVED },
      leave: () => goBack(back),
    })
  return (
    <Form
      title="Edit page"
      button="Save"
      value={form.value}
      ready={form.ready}
      {...{ back, action }}
      onChange={form.change}
      onSave={() => void save()}
    >
      <OtherVersion form={form} action={action} says={SAYS} />
    </Form>
  )
}
