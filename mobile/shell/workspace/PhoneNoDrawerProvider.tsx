import { type ReactNode, useState } from "react"
import { NO_WORKSPACE_DRAWER, WorkspaceDrawerContext } from "../../frame/workspace/workspaceDrawer"

/** Without a drawer screens can still ask that the main one takes the keyboard. */
export function PhoneNoDrawerProvider({ children }: { readonly children: ReactNode }) {
  const [focusVersion, setFocusVersion] = useState(0)
  return (
    <WorkspaceDrawerContext
      value={{
        ...NO_WORKSPACE_DRAWER,
        focusVersion,
        requestFocus: () => setFocusVersion((last) => last + 1)
      }}
    >
      {children}
    </WorkspaceDrawerContext>
  )
}
