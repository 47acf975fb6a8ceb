import type { Page } from 'playwright-core'

type Fiber = {
  flags: number
  memoizedProps: Record<string, unknown> | null
  alternate: Fiber | null
  child: Fiber | null
  sibling: Fiber | null
}

/**
 * Notes what React draws anew, as React's own tools see it: the ids of all that components are given under this name. To be
 * called before the app is opened; it answers with a way to ask for them, which begins anew each time.
 */
export async function noteDrawn(page: Page, name: string): Promise<() => Promise<string[]>> {
  await page.addInitScript((name) => {
    const PERFORMED_WORK = 1
    const drawn = new Set<string>()
    const look = (fiber: Fiber) => {
      const { alternate, flags, memoizedProps } = fiber
      const one = memoizedProps?.[name] as { id?: string } | undefined
      if (one?.id && flags & PERFORMED_WORK) drawn.add(one.id)
      // Whatever still has the same children wasn't looked at.
      if (alternate?.child === fiber.child) return
      for (let child = fiber.child; child; child = child.sibling) look(child)
    }
    const hook = {
      supportsFiber: true,
      inject: () => 1,
      onCommitFiberRoot: (_: number, root: { current: Fiber }) => look(root.current),
      onCommitFiberUnmount() {},
      onPostCommitFiberRoot() {},
    }
    Object.assign(window, { __REACT_DEVTOOLS_GLOBAL_HOOK__: hook, drawn })
  }, name)
  return () =>
    page.evaluate(() => {
      const { drawn } = window as never as { drawn: Set<string> }
      const ids = [...drawn]
      drawn.clear()
      return ids
    })
}
