import type { ReactNode } from 'react'
import { Folding } from '@/ui/motion/folding'
import { useRoomFor } from '@/ui/use-room'

/** With less than this above the keyboard, the bars at the top would leave the messages no place. */
const ALL_BARS = 640

/** Folds away while somebody writes on a small phone, so that what was said last stays in view. */
export const WhenRoomy = ({ children }: { children: ReactNode }) => (
  <Folding folded={!useRoomFor(ALL_BARS)}>{children}</Folding>
)
