import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { useStepBack } from '@/core/use-step-back'
import { PrintedButton } from '@/ui/notebook-kit'
import { chosenHabits } from './onboarding-rules'
import { ReadyPage } from './ready-page'
import { StepPage } from './step-page'
import { HabitsStep, HandleStep, JourneysStep, NameStep, PrivacyStep } from './steps'
import { LAST_STEP, type Onboarding, READY, useOnboarding } from './use-onboarding'

const STEPS = [NameStep, HandleStep, JourneysStep, PrivacyStep, HabitsStep]

/** The first minute with the app: who the person is to others, what brings them here, and a first habit. */
export function OnboardingFlow() {
  const flow = useOnboarding()
  const t = useT()
  const { step, error } = flow

  useStepBack(step > 0 && step < READY, flow.back)

  const Step = STEPS[step]
  if (!Step) return <ReadyPage name={flow.answers.name} habitsFailed={flow.habitsFailed} />
  return (
    <StepPage
      step={step}
      count={STEPS.length}
      backward={flow.backward}
      onBack={flow.back}
      question={{
        kicker: t(`onb.ask.${step}.eyebrow`),
        title: t(`onb.ask.${step}.title`),
        line: t(`onb.ask.${step}.sub`),
      }}
      error={error && t(error)}
      foot={<Foot flow={flow} />}
    >
      <Step flow={flow} />
    </StepPage>
  )
}

function Foot({ flow }: { flow: Onboarding }) {
  const look = useNotebook()
  const t = useT()
  const last = flow.step === LAST_STEP
  const habits = chosenHabits(flow.answers).length
  const ending = habits === 0 ? 'onb.finish' : habits === 1 ? 'onb.addOne' : 'onb.addMany'
  return (
    <>
      <PrintedButton
        label={t(last ? ending : 'onb.continue')}
        icon={last ? 'checkmark' : 'arrow-forward'}
        disabled={!flow.mayGoOn}
        loading={flow.saving}
        onPress={flow.forward}
      />
      {last && habits === 0 && (
        <Text style={face(look, 'regular', 13.5, { color: look.inkSoft, lineHeight: 18, textAlign: 'center' })}>
          {t('onb.noHabit')}
        </Text>
      )}
    </>
  )
}
