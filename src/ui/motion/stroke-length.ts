/** How long the line of a path is that is made of M, L, H, V, Q and Z with absolute coordinates. */
export function pathLength(d: string): number {
  let [x, y, startX, startY, length] = [0, 0, 0, 0, 0]
  const go = (toX: number, toY: number) => {
    length += Math.hypot(toX - x, toY - y)
    x = toX
    y = toY
  }
  for (const [, command, rest] of d.matchAll(/([MLHVQZ])([^MLHVQZ]*)/g)) {
    const n = (rest?.match(/-?[\d.]+/g) ?? []).map(Number)
    const at = (index: number) => n[index] ?? 0
    if (command === 'M') {
      x = startX = at(0)
      y = startY = at(1)
      for (let i = 2; i < n.length; i += 2) go(at(i), at(i + 1))
    }
    if (command === 'L') for (let i = 0; i < n.length; i += 2) go(at(i), at(i + 1))
    if (command === 'H') for (const toX of n) go(toX, y)
    if (command === 'V') for (const toY of n) go(x, toY)
    if (command === 'Q') for (let i = 0; i < n.length; i += 4) curve([x, y, at(i), at(i + 1), at(i + 2), at(i + 3)], go)
    if (command === 'Z') go(startX, startY)
  }
  return length
}

/** A quadratic curve, as sixteen straight pieces. */
function curve([x0, y0, cx, cy, x1, y1]: [number, number, number, number, number, number], go: GoTo) {
  for (let step = 1; step <= 16; step++) {
    const t = step / 16
    const [a, b, c] = [(1 - t) ** 2, 2 * t * (1 - t), t ** 2]
    go(a * x0 + b * cx + c * x1, a * y0 + b * cy + c * y1)
  }
}

type GoTo = (x: number, y: number) => void
