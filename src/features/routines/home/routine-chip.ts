import { routineIcon } from '../step-icons'

/** A routine's sign and name on a chip: its icon, or where it has none, the emoji itself. */
export function routineChip({ emoji, name }: { emoji: string | null; name: string }) {
  const icon = routineIcon(emoji)
  return icon ? { icon, label: name } : { label: emoji ? `${emoji} ${name}` : name }
}
