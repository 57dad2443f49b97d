import { lazy, type ReactNode, Suspense } from "react"
import { DuoPaneTransitions, type DuoPaneTransitionsProps } from "../DuoPaneTransitions"
import { PhoneNoDrawerProvider } from "./PhoneNoDrawerProvider"
import { WORKSPACE } from "./workspaceKind"

export interface WorkspaceProps extends DuoPaneTransitionsProps {
  readonly children: ReactNode
}

const Workspace = lazy(() =>
  WORKSPACE === "split" ? import("./SplitWorkspace") : import("./DrawerWorkspace")
)

/** Stands around every screen. */
export function AdaptiveWorkspaceLayout({ children, ...stack }: WorkspaceProps) {
  if (WORKSPACE === "compact") {
    return (
      <>
        <DuoPaneTransitions {...stack} />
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
