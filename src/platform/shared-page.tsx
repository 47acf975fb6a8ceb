import type { ReactNode } from 'react'

/** On a phone nobody else changes what the app shows. */
export const inElements = (children: ReactNode) => children

/** A code, or what else is typed or copied as it stands. */
export const AsWritten = ({ children }: { children: ReactNode }) => children
