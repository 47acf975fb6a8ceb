import type { ReactNode } from 'react'

/** A phone's covered screen keeps its size: there is nothing to do. */
export const WhileSeen = ({ children }: { children: ReactNode }) => children

export const useIsSeen = () => true
