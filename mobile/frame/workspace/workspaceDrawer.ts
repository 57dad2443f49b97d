import { createContext, use } from "react"

/** The panel on the left with all sections and conversations. Windows without one have `NO_WORKSPACE_DRAWER`. */
interface WorkspaceDrawerState {
  /** Whether the window has such a drawer. Screens then show its button in place of the way back. */
  readonly available: boolean
  readonly isOpen: boolean
  /** Counts the calls of `requestFocus`, for the main screen to take the keyboard. */
  readonly focusVersion: number
  /** Counts the calls of `requestBlur`, for the main screen to put the keyboard away. */
  readonly openVersion: number
  readonly open: () => void
  readonly close: () => void
  readonly toggle: () => void
  readonly requestFocus: () => void
  readonly requestBlur: () => void
}

const nothing = () => {}

export const NO_WORKSPACE_DRAWER: WorkspaceDrawerState = {
  available: false,
  isOpen: false,
  focusVersion: 0,
  openVersion: 0,
  open: nothing,
  close: nothing,
  toggle: nothing,
  requestFocus: nothing,
  requestBlur: nothing
}

export const WorkspaceDrawerContext = createContext(NO_WORKSPACE_DRAWER)

export const useWorkspaceDrawer = (): WorkspaceDrawerState => use(WorkspaceDrawerContext)
