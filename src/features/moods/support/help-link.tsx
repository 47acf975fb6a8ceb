import { Suspense, useState } from 'react'
import { lazy } from '@/core/lazy'
import { LinkText } from '@/ui/screen/words'
import { moodValence } from '../mood-rules'

const HelplineSheet = lazy(() => import('./helpline-sheet').then((file) => ({ default: file.HelplineSheet })))

/** Beside a low mood, the way to somebody who listens. */
export function HelpLink({ mood }: { mood: string }) {
  const [open, setOpen] = useState(false)
  if (!['low', 'rough'].includes(moodValence(mood) ?? '')) return null
  return (
    <>
      <LinkText label="Need to talk to someone? Get help now" onPress={() => setOpen(true)} />
      <Suspense fallback={null}>
        <HelplineSheet visible={open} onClose={() => setOpen(false)} />
      </Suspense>
    </>
  )
}
