import { ExpoRoot, type Href, router } from 'expo-router'
import { ctx } from 'expo-router/_ctx'
import type { ComponentProps } from 'react'
import { createRoot, type TestNode } from 'test-renderer'
import { openRequests } from './network'
import { missedByEar } from './sounds'

type Routes = ComponentProps<typeof ExpoRoot>['context']

const LOOK_MS = 25
/** After so many looks without an open question, what waits for the rest of a screen is drawn too. */
const QUIET = 4
const PATIENCE_MS = 120_000
const look = () => new Promise((done) => setTimeout(done, LOOK_MS))

/** The app as it runs on a phone. */
export function startApp() {
  const problems: string[] = []
  const note = (error: unknown) => {
    const lines = String(error instanceof Error ? error.stack : error).split('\n')
    problems.push(
      lines
        .filter((line) => !line.includes('node_modules'))
        .slice(0, 4)
        .join('\n'),
    )
  }
  process.on('unhandledRejection', note)
  const root = createRoot({
    textComponentTypes: ['Text', 'RCTText', 'TextInput'],
    onUncaughtError: note,
    onCaughtError: note,
  })

  /** Waits until the screen says these words and has no question open, and answers what is wrong with it. */
  async function see(words: string): Promise<string[]> {
    for (let since = Date.now(), quiet = 0; problems.length === 0; ) {
      await look()
      quiet = openRequests() === 0 ? quiet + 1 : 0
      // Some spaces keep a number on the line of its unit.
      const said = textsOf(root.container).join(' ').replaceAll('\u00a0', ' ')
      if (said.includes(words) && quiet >= QUIET) break
      if (Date.now() - since > PATIENCE_MS) return [`It doesn't say "${words}" but: ${said}`]
    }
    return problems.splice(0)
  }

  const heard = new Set<string>()

  return {
    see,
    /** What is missing for the ear, and wasn't on an earlier screen. */
    listen: () => missedByEar(root.container).filter((line) => !heard.has(line) && heard.add(line)),
    /** Where a link leads that opens the app. */
    open: (path: string) => root.render(<ExpoRoot context={ctx as Routes} location={path} />),
    async go(path: string) {
      // It takes no orders before the effects of its first screen have run.
      while (!takesOrders()) await look()
      router.replace(path as Href)
    },
  }
}

function takesOrders(): boolean {
  try {
    router.canGoBack()
    return true
  } catch {
    return false
  }
}

const measured = new WeakSet<object>()

/** What can be read or heard, from top to bottom. Nothing is measured here: each new piece is told a size that it could have. */
function textsOf(node: TestNode): string[] {
  if (typeof node === 'string') return [node]
  const { props, type, children, unstable_fiber } = node
  const view = unstable_fiber?.stateNode
  if (props.onLayout && view && !measured.has(view)) {
    measured.add(view)
    const layout = { x: 0, y: 0, width: 390, height: type.includes('Scroll') ? 700 : 48 }
    props.onLayout({ nativeEvent: { layout, target: 1 }, currentTarget: { measure() {} }, persist() {} })
  }
  const own = [props.accessibilityLabel, props.value, props.placeholder].filter((text) => typeof text === 'string')
  return [...own, ...children.flatMap(textsOf)]
}
