import { useAtomValue } from "@effect/atom-react/Hooks"
import { lazy, type ReactNode, Suspense } from "react"
import { WaitingScreen } from "../../theme/views/EmptyState"
import { computersAccessAtom } from "./computersAccess"

const ClosedPhoneScreen = lazy(() => import("./ClosedPhoneScreen"))

/** Shows nothing of the computers on this phone to anyone but their owner. */
export function ComputersGate({ children }: { readonly children: ReactNode }) {
  const access = useAtomValue(computersAccessAtom)
  switch (access) {
    // At the start, the splash screen covers this page. After signing in, nothing does.
    case "checking":
      return <WaitingScreen />
    case "open":
      return children
    default:
      return (
        <Suspense fallback={<WaitingScreen />}>
          <ClosedPhoneScreen isUnreadable={access === "unreadable"} />
        </Suspense>
      )
  }
}
