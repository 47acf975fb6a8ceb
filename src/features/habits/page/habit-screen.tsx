import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { HabitBody } from './habit-body'
import { useHabitPage } from './use-habit-page'

/** One habit: how it goes, what helps it along, and its last weeks. */
export default function HabitDetail() {
  const { id = '' } = useParams<{ id: string }>()
  return <HabitById key={id} id={id} />
}

function HabitById({ id }: { id: string }) {
  const uid = useUserId()
  const page = useHabitPage(uid, id)
  const { history, waiting } = page
  return (
    <Page
      header={<PageHeader title={history.data?.habit?.name ?? 'Habit'} />}
      load={{ ...history, data: waiting ? null : history.data }}
      failed="Couldn't load this habit"
      failedAgain="Couldn't load this"
    >
      {({ habit, logs, ruleTick }) =>
        habit ? (
          <HabitBody uid={uid} habit={habit} logs={logs} ruleTick={ruleTick} page={page} />
        ) : (
          <EmptyState
            icon="help-circle-outline"
            title="Habit not found"
            subtitle="It may have been archived or deleted."
            action={{ label: 'Go back', onPress: () => goBack('/habits') }}
          />
        )
      }
    </Page>
  )
}
