import { lazy, type ReactNode, Suspense } from "react"
import { COMPACT_LAYOUT } from "../../frame/workspace/adaptiveWorkspace"
import type { WorkspaceLayout } from "../../frame/workspace/paneGeometry"
import { PhoneNoDrawerProvider } from "./PhoneNoDrawerProvider"
import type { SplitWorkspaceProps } from "./SplitWorkspace"

const SplitWorkspace = lazy(() => import("./SplitWorkspace"))

/**
 * Stands around every screen. Wide windows are served by the two panes of the main tabs, so the app leaves it compact
 * at every size, and the split workspace is never loaded.
 */
export function AdaptiveWorkspaceLayout({
  children,
  layout = COMPACT_LAYOUT,
  pathname = "/",
  renderSidebar
}: Partial<Omit<SplitWorkspaceProps, "children">> & {
  readonly children: ReactNode
  /** The same for as long as it is mounted: the screens start anew in another one. */
  readonly layout?: WorkspaceLayout
}) {
  if (!layout.usesSplitView) return <PhoneNoDrawerProvider>{children}</PhoneNoDrawerProvider>
  return (
    <Suspense>
      <SplitWorkspace layout={layout} pathname={pathname} renderSidebar={renderSidebar}>
        {children}
      </SplitWorkspace>
    </Suspense>
  )
}
