import { usePathname } from 'expo-router'
import { useState } from 'react'
import { TABS } from './tab-table'

/** The path of the tab on the screen, also while another page lies over it. */
export function useTab(): string {
  const path = usePathname()
  const [tab, setTab] = useState(path)
  if (path !== tab && TABS.some((one) => one.path === path)) setTab(path)
  return tab
}
