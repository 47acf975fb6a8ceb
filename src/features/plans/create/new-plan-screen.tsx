import { type Href, useRouter } from 'expo-router'
import { useT } from '@/core/look/texts'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { useStepBack } from '@/core/use-step-back'
import { FieldsShut } from '@/ui/fields-shut'
import { PageHeader, PrintedButton } from '@/ui/notebook-kit'
import { Page, PageBody } from '@/ui/page'
import { goBack } from '@/ui/screen-kit'
import { FormStep } from './form-step'
import { PickStep } from './pick-step'
import { useNewPlan } from './use-new-plan'

/** Makes a plan: from a template or a blank page, then in one's own words. */
export default function NewPlan() {
  const { vision } = useParams<{ vision?: string }>()
  const tr = useT()
  const router = useRouter()
  const uid = useUserId()
  const state = useNewPlan(uid, vision || null, (id) => {
    const page = `/plan/${id}`
    if (hasPath(page)) router.replace(page as Href)
    else goBack('/plans')
  })
  const { ready, form, writes, toPicking } = state
  // A plan that is being made is found at work again, so one can leave it.
  const stepsBack = writes && !state.creating
  useStepBack(stepsBack, toPicking)
  return (
    <Page
      bare
      header={
        <PageHeader
          title={tr('plans.new')}
          eyebrow={tr(writes ? 'plans.modal.form' : 'plans.modal.pick')}
          onBack={stepsBack ? toPicking : () => goBack('/plans')}
        />
      }
      error={state.error}
      foot={
        writes && (
          <PrintedButton
            label={tr('plans.create')}
            loading={state.creating}
            disabled={!form.title.trim()}
            onPress={state.create}
          />
        )
      }
    >
      {ready && (
        <PageBody key={writes ? 'form' : 'pick'} keyboardShouldPersistTaps="handled">
          <FieldsShut value={state.creating}>
            {writes ? <FormStep state={state} /> : <PickStep state={state} />}
          </FieldsShut>
        </PageBody>
      )}
    </Page>
  )
}
