import { createContext, useContext } from 'react'

export type Sidebar = { open: () => void; close: () => void; isOpen: boolean }

/** Outside the drawer nothing opens. */
export const SidebarContext = createContext<Sidebar>({ open: () => {}, close: () => {}, isOpen: false })

export const useSidebar = () => useContext(SidebarContext)
