import type { ReactNode } from 'react'
import { useRoomFor } from '@/ui/use-room'

/** For the header, what stands above the messages, the composer, and some of what was said last. */
const ROOM = 480

/** What stands above the messages gives way to a keyboard that leaves no room for both. */
export const WhenRoomy = ({ children }: { children: ReactNode }) => (useRoomFor(ROOM) ? children : null)
