import { useAtomValue } from "@effect/atom-react/Hooks"
import { lazy, type ReactNode, Suspense } from "react"
import { computersAccessAtom } from "./computersAccess"

const ClosedPhoneScreen = lazy(() => import("./ClosedPhoneScreen"))

/** Shows nothing of the computers on this phone to anyone but their owner. */
export function ComputersGate({ children }: { readonly children: ReactNode }) {
  const access = useAtomValue(computersAccessAtom)
  switch (access) {
    // The splash screen still covers the app.
    case "checking":
      return null
    case "open":
      return children
    default:
      return (
        <Suspense>
          <ClosedPhoneScreen isUnreadable={access === "unreadable"} />
        </Suspense>
      )
  }
}
