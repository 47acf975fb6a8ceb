import { showDialog } from '@/platform/dialog'
import { toast } from '@/ui/motion-kit'
import { type Action, LinkText } from '@/ui/screen-kit'
import { type Letter, UNSEND_WORDS, unsend } from '../letters-store'
import type { Reader } from './use-reader'

type Props = { uid: string; letter: Letter; body: string; action: Action; reader: Reader }

/** Takes back a letter that still travels. */
export function UnsendLink({ uid, letter, body, action, reader }: Props) {
  const run = async () => {
    const isUnsent = await action.run('unsend', () => unsend(uid, letter, body), {
      failed: UNSEND_WORDS,
      close: reader.close,
    })
    if (isUnsent) toast.show({ text: 'Unsent. It is back in your drafts.' })
  }
  const ask = () =>
    showDialog({
      title: 'Unsend this letter?',
      message: 'It comes back to your drafts, so nothing you wrote is lost.',
      buttons: [
        { text: 'Keep it posted', style: 'cancel' },
        { text: 'Unsend', style: 'destructive', onPress: () => void run() },
      ],
    })
  return (
    <LinkText
      tone="danger"
      label="Unsend"
      disabled={action.busy !== null}
      onPress={ask}
      style={{ alignSelf: 'center' }}
    />
  )
}
