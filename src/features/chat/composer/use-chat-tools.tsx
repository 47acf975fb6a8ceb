import { useState } from 'react'
import type { ChatFacts, ToolPanel } from '@/core/chat-places'
import { inOrder } from '@/core/joins'
import { cardsAt, Placed } from '@/ui/placed-cards'

/** Those that it doesn't name follow. */
const ORDER = ['polls', 'reminders', 'walkie', 'bills']

type From = ToolPanel['from']

/** What other features let one do in this chat: rows of the tray, buttons of the header, lines that they take. */
export function useChatTools(facts: ChatFacts) {
  const [open, setOpen] = useState<{ name: string; from: From; visible: boolean; times: number } | null>(null)
  const panel = (from: From = 'tray', visible = false): ChatFacts & ToolPanel => ({
    ...facts,
    from,
    visible,
    onClose: () => setOpen((last) => last && { ...last, visible: false }),
  })
  const all = inOrder(Object.entries(cardsAt('chat tools')), ORDER, ([name]) => name)
  const tools = all.filter(([, { when }]) => !when || when(panel()))
  const opened = tools.find(([name]) => name === open?.name)
  const show = (name: string, from: From) =>
    setOpen((last) => ({ name, from, visible: true, times: (last?.times ?? 0) + 1 }))
  const from = (way: 'header' | 'held send') =>
    tools
      .filter(([, { alsoFrom }]) => alsoFrom?.includes(way))
      .map(([name, { row }]) => ({ key: name, ...row, onPress: () => show(name, way) }))

  return {
    show,
    tray: tools.map(([name, { row }]) => ({ key: name, ...row, onPress: () => show(name, 'tray') })),
    header: from('header'),
    held: from('held send')[0] ?? null,
    /** Lets the tools take a typed line, such as "/remind me …". Null: it is a message like any other. */
    read(line: string) {
      for (const [, tool] of all) {
        const taken = tool.reads?.(line, facts)
        if (taken) return taken
      }
      return null
    },
    /** Begins anew at each opening. The screen draws it over everything else. */
    panel: open && opened && <Placed key={open.times} card={opened[1]} facts={panel(open.from, open.visible)} />,
  }
}

export type ChatTools = ReturnType<typeof useChatTools>
