import { useEffect, useState } from 'react'

const MS = 6000

/** A word about what was just done, which goes by itself. It stays while it is `held`, and as long again after that. */
export function useNotice<Said>(held = false) {
  const [said, say] = useState<Said | null>(null)
  useEffect(() => {
    if (said === null || held) return
    const timer = setTimeout(() => say(null), MS)
    return () => clearTimeout(timer)
  }, [said, held])
  return [said, say] as const
}
