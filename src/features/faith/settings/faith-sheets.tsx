import { ButtonRow } from '@/ui/foot'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { deleteNotes, type FaithSettings, saveFaith } from '../faith-store'

export type Kind = 'ramadan' | 'prayers'
type Props = { uid: string; kind: Kind; visible: boolean; onClose: () => void }

export const PRIVACY = 'It is only for you. It is never shown to friends, circles or bots, and no AI reads it.'

/** One sheet is for both kinds: an answer, or what failed, belongs to that on which it was pressed. */
function useSheetAction(form: string, shown: boolean, onClose: () => void) {
  const action = useAction({ form, shown })
  const close = () => {
    action.say(null)
    onClose()
  }
  return [action, close] as const
}

const INTRO = {
  ramadan: {
    title: 'Ramadan in Wendlow',
    lines: [
      'A small strip on your Day page for fasting, taraweeh, Quran pages and one question a night.',
      PRIVACY,
      'You can leave any part empty. Nothing is counted against you.',
    ],
  },
  prayers: {
    title: 'Prayers in Wendlow',
    lines: ['Only for you. Never shared. Times are worked out on your phone. Nothing is counted against you.'],
  },
}

type TurnOnProps = Props & { onSaved: (settings: Partial<FaithSettings>) => void }

/** Says what it is before somebody turns it on. */
export function TurnOnSheet({ uid, kind, visible, onClose, onSaved }: TurnOnProps) {
  const [action, close] = useSheetAction(`faith on ${kind} ${uid}`, visible, onClose)
  const isBusy = action.busy !== null
  const { title, lines } = INTRO[kind]
  const turnOn = () => {
    const on = kind === 'ramadan' ? { ramadanOn: true } : { prayerOn: true }
    return action.run('on', () => saveFaith(uid, on), {
      failed: "Didn't save. Try again",
      after: () => onSaved(on),
      close,
    })
  }
  return (
    <Sheet
      visible={visible}
      onClose={close}
      foot={
        <ButtonRow>
          <QuietButton label="Not now" disabled={isBusy} onPress={close} />
          <PrintedButton label="Turn on" loading={isBusy} onPress={turnOn} />
        </ButtonRow>
      }
    >
      <SheetTitle text={title} />
      {lines.map((line) => (
        <Soft key={line} text={line} style={{ marginTop: 10 }} />
      ))}
      <ErrorLine text={action.error} />
    </Sheet>
  )
}

const GONE = {
  ramadan: {
    title: 'Delete my Ramadan notes',
    line: "This deletes your Ramadan notes for good. It can't be undone.",
  },
  prayers: {
    title: 'Delete my prayer log',
    line: "This deletes your prayer log for good. It can't be undone. Your list of prayers to make up goes with it.",
  },
}

export function DeleteSheet({ uid, kind, visible, onClose }: Props) {
  const [action, close] = useSheetAction(`faith delete ${kind} ${uid}`, visible, onClose)
  const isBusy = action.busy !== null
  const { title, line } = GONE[kind]
  const remove = () =>
    action.run('delete', () => deleteNotes(uid, kind), { failed: "Didn't delete. Try again.", close })
  return (
    <Sheet
      visible={visible}
      onClose={close}
      foot={
        <ButtonRow>
          <QuietButton label="Not now" disabled={isBusy} onPress={close} />
          <QuietButton tone="danger" label={title} disabled={isBusy} onPress={remove} />
        </ButtonRow>
      }
    >
      <SheetTitle text={title} />
      <Soft text={line} style={{ marginTop: 10 }} />
      <ErrorLine text={action.error} />
    </Sheet>
  )
}
