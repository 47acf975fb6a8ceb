import { ButtonRow } from '@/ui/foot'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { deleteNotes, saveFaith } from '../faith-store'

export type Kind = 'ramadan' | 'prayers'
type Props = { uid: string; kind: Kind; visible: boolean; onClose: () => void }

export const PRIVACY = 'It is only for you. It is never shown to friends, circles or bots, and no AI reads it.'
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

/** Says what it is before somebody turns it on. */
export function TurnOnSheet({ uid, kind, visible, onClose }: Props) {
  const action = useAction()
  const isBusy = action.busy !== null
  const { title, lines } = INTRO[kind]
  const turnOn = () =>
    action.run('on', () => saveFaith(uid, kind === 'ramadan' ? { ramadanOn: true } : { prayerOn: true }), {
      failed: "Didn't save. Try again",
      close: onClose,
    })
  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      foot={
        <ButtonRow>
          <QuietButton label="Not now" disabled={isBusy} onPress={onClose} />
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
  prayers: { title: 'Delete my prayer log', line: "This deletes your prayer log for good. It can't be undone." },
}

export function DeleteSheet({ uid, kind, visible, onClose }: Props) {
  const action = useAction()
  const isBusy = action.busy !== null
  const { title, line } = GONE[kind]
  const remove = () =>
    action.run('delete', () => deleteNotes(uid, kind), { failed: "Didn't delete. Try again.", close: onClose })
  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      foot={
        <ButtonRow>
          <QuietButton label="Not now" disabled={isBusy} onPress={onClose} />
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
