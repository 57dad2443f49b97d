import { type ReactNode, useEffect } from "react"
import { links } from "../platform/links"
import { useAccountSession } from "./accountSession"
import { LoginScreen } from "./LoginScreen"
import { rememberPendingUrl } from "./pendingUrl"
import { loadAccountSession } from "./signingIn"

/** Shows nothing of the app before someone has signed in. */
export function AccountGate({ children }: { readonly children: ReactNode }) {
  const session = useAccountSession()
  const isSignedIn = session.phase === "signedIn"

  useEffect(() => void loadAccountSession(), [])
  useEffect(() => (isSignedIn ? undefined : links.subscribe(rememberPendingUrl)), [isSignedIn])

  switch (session.phase) {
    // The splash screen still covers the app.
    case "loading":
      return null
    case "signedOut":
      return <LoginScreen reason={session.reason} />
    case "signedIn":
      return children
  }
}
