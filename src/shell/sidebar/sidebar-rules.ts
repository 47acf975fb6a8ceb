import { LINKS, SECTIONS, type SidebarLink } from './sidebar-links'

export const MOST_PINS = 4

/** The pinned routes as stored; what isn't one of the sidebar's links is left out. */
export function readPins(text: string | null): string[] {
  try {
    const stored: unknown = JSON.parse(text ?? '')
    if (!Array.isArray(stored)) return []
    return stored.filter((route) => LINKS.some(({ href }) => href === route)).slice(0, MOST_PINS)
  } catch {
    return []
  }
}

export type PinChange = { pins: string[]; done: 'removed' | 'full' | 'added' }

export function togglePin(pins: string[], route: string): PinChange {
  if (pins.includes(route)) return { pins: pins.filter((pin) => pin !== route), done: 'removed' }
  return pins.length >= MOST_PINS ? { pins, done: 'full' } : { pins: [...pins, route], done: 'added' }
}

export type ShownSection = { text: string; links: SidebarLink[]; pinned: boolean }

/** The sections as drawn: the pinned links first, each link once, and no section without links. */
export function shownSections(pins: string[], isShown: (link: SidebarLink) => boolean): ShownSection[] {
  const pinned = pins.flatMap((route) => LINKS.find(({ href }) => href === route) ?? []).filter(isShown)
  const others = SECTIONS.map(({ text, links }) => ({
    text,
    links: links.filter((link) => isShown(link) && !pins.includes(link.href)),
    pinned: false,
  }))
  return [{ text: 'sidebar.section.pinned', links: pinned, pinned: true }, ...others].filter(
    ({ links }) => links.length > 0,
  )
}
