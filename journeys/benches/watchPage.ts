import type { Page } from "playwright-core"

/** Notes which rows React draws anew. Runs in the page. */
export const watchPage = () => {
  type Fiber = {
    readonly alternate: Fiber | null
    readonly child: Fiber | null
    readonly sibling: Fiber | null
    readonly flags: number
    readonly memoizedProps: {
      readonly entry?: { readonly id: string }
      readonly row?: { readonly key: string }
    } | null
  }
  const PERFORMED_WORK = 1
  const watch = { rows: null as Set<string> | null }
  Object.assign(window, { watch })

  const visit = (fiber: Fiber, drawn: Set<string>) => {
    const id = fiber.memoizedProps?.entry?.id ?? fiber.memoizedProps?.row?.key
    if (id !== undefined && (fiber.flags & PERFORMED_WORK) !== 0) drawn.add(id)
    // React left everything below alone.
    if (fiber.alternate !== null && fiber.alternate.child === fiber.child) return
    for (let child = fiber.child; child !== null; child = child.sibling) visit(child, drawn)
  }
  Object.assign(window, {
    __REACT_DEVTOOLS_GLOBAL_HOOK__: {
      supportsFiber: true,
      inject: () => 1,
      onCommitFiberUnmount: () => {},
      onCommitFiberRoot: (_: number, { current }: { readonly current: Fiber }) => {
        if (watch.rows !== null) visit(current, watch.rows)
      }
    }
  })
}

declare const watch: { rows: Set<string> | null }

/** The rows that React draws again within this time. Looking takes time itself, so measure nothing else meanwhile. */
export const drawnRows = async (page: Page, duringMs = 1000): Promise<ReadonlyArray<string>> => {
  await page.evaluate(() => void (watch.rows = new Set()))
  await page.waitForTimeout(duringMs)
  return page.evaluate(() => {
    const rows = [...watch.rows!]
    watch.rows = null
    return rows
  })
}
