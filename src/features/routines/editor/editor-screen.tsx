import { useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { Card, PageHeader, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, Soft } from '@/ui/screen-kit'
import type { EditorDraft } from './draft-rules'
import { EditorForm } from './editor-form'
import { loadStart, type Subject, subjectKey } from './editor-store'
import { editorKey } from './use-editor'

/** Makes a routine or changes one. */
export default function RoutineEditor() {
  const { id, template, kind } = useParams<Subject>()
  const uid = useUserId()
  const subject = { id, template, kind }
  return <Opening key={`${uid} ${subjectKey(subject)}`} uid={uid} subject={subject} />
}

function Opening({ uid, subject }: { uid: string; subject: Subject }) {
  const key = editorKey(uid, subject)
  const load = useLoad(uid && `routine-edit:${key}`, () => loadStart(uid, subject, key))
  // What the form begins with; loading again changes nothing in it.
  const [start, setStart] = useState<{ draft: EditorDraft | null; times: number } | null>(null)
  const found = load.fresh ? load.data : null
  if (!start && found?.state === 'ready') setStart({ draft: found.value, times: 0 })

  const header = <PageHeader title={subject.id ? 'Edit routine' : 'New routine'} onBack={() => goBack()} />
  if (start?.draft) {
    return (
      <EditorForm
        key={start.times}
        header={header}
        uid={uid}
        subject={subject}
        start={start.draft}
        onStart={(draft) => setStart({ draft, times: start.times + 1 })}
      />
    )
  }
  return (
    <Page header={header} load={{ ...load, data: found }} failed="Couldn't load your routine">
      <Card style={{ alignItems: 'flex-start', gap: 14 }}>
        {found?.state === 'missing' ? (
          <Soft text="Routines aren't ready on your account yet. They'll appear here soon." />
        ) : (
          <>
            <Soft text="This routine isn't here any more." />
            <QuietButton label="Back to routines" onPress={() => goBack()} />
          </>
        )}
      </Card>
    </Page>
  )
}
