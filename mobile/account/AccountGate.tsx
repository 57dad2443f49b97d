import { lazy, type ReactNode, Suspense, useEffect } from "react"
import { links } from "../platform/exchange/links"
import { withholdAlerts } from "../platform/screen/alerts"
import { WaitingScreen } from "../theme/views/EmptyState"
import { useAccountSession } from "./accountSession"
import { rememberPendingUrl } from "./pendingUrl"
import { loadAccountSession } from "./signingIn"

const LoginScreen = lazy(() => import("./login/LoginScreen"))

/** Shows nothing of the app before someone has signed in. */
export function AccountGate({ children }: { readonly children: ReactNode }) {
  const session = useAccountSession()
  const isSignedIn = session.phase === "signedIn"
  const isSignedOut = session.phase === "signedOut"

  useEffect(() => void loadAccountSession(), [])
  useEffect(() => (isSignedOut ? withholdAlerts() : undefined), [isSignedOut])
  useEffect(() => (isSignedIn ? undefined : links.subscribe(rememberPendingUrl)), [isSignedIn])

  switch (session.phase) {
    // The splash screen still covers the app.
    case "loading":
      return null
    case "signedOut":
      return (
        <Suspense fallback={<WaitingScreen />}>
          <LoginScreen reason={session.reason} />
        </Suspense>
      )
    case "signedIn":
      return children
  }
}
