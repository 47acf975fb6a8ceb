import { Suspense, useState } from 'react'
import { lazy } from '@/core/lazy'
import { OutOfForm } from '@/ui/fields-shut'
import { LinkText } from '@/ui/screen/words'
import { moodValence } from '../mood-rules'

const HelplineSheet = lazy(() => import('./helpline-sheet').then((file) => ({ default: file.HelplineSheet })))

type Props = { mood: string; onShown?: (isShown: boolean) => unknown }

/** Beside a low mood, the way to somebody who listens. It never waits for a form around it. */
export function HelpLink({ mood, onShown }: Props) {
  const [open, setOpen] = useState(false)
  const show = (next: boolean) => {
    setOpen(next)
    onShown?.(next)
  }
  if (!['low', 'rough'].includes(moodValence(mood) ?? '')) return null
  return (
    <OutOfForm>
      <LinkText label="Need to talk to someone? Get help now" onPress={() => show(true)} />
      <Suspense fallback={null}>
        <HelplineSheet visible={open} onClose={() => show(false)} />
      </Suspense>
    </OutOfForm>
  )
}
