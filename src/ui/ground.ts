import { createContext, useContext } from 'react'

/** The paper that things lie on. A place to write in has the other paper's colour, and so shows. */
export type Ground = 'page' | 'card'

/** Told by pages, cards and sheets to whatever lies on them. */
export const OnGround = createContext<Ground>('page')

export const useGround = (): Ground => useContext(OnGround)
