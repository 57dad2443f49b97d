import { type ReactNode, useState } from "react"
import { NO_WORKSPACE_DRAWER, WorkspaceDrawerContext } from "../../frame/workspace/workspaceDrawer"

/** Also without a drawer, screens can ask that the field of the main screen gets the focus. */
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
