import { lazy, type ReactNode, Suspense } from "react"
import { DuoPaneTransitionWorker, type DuoPaneTransitionWorkerProps } from "../DuoPaneTransitionWorker"
import { PhoneNoDrawerProvider } from "./PhoneNoDrawerProvider"
import { WORKSPACE } from "./workspaceKind"

export interface WorkspaceProps extends DuoPaneTransitionWorkerProps {
  readonly children: ReactNode
}

const Workspace = lazy(() =>
  WORKSPACE === "split" ? import("./SplitWorkspace") : import("./DrawerWorkspace")
)

/** The workspace around every screen. */
export function AdaptiveWorkspaceLayout({ children, ...stack }: WorkspaceProps) {
  if (WORKSPACE === "compact") {
    return (
      <>
        <DuoPaneTransitionWorker {...stack} />
        <PhoneNoDrawerProvider>{children}</PhoneNoDrawerProvider>
      </>
    )
  }
  return (
    <PhoneNoDrawerProvider>
      <Suspense>
        <Workspace {...stack}>{children}</Workspace>
      </Suspense>
    </PhoneNoDrawerProvider>
  )
}
