import type { ReactNode } from 'react'

/** On a phone nobody else changes what the app shows. */
export const inElements = (children: ReactNode) => children
