import { createContext, type ReactNode, use } from "react"
import {
  type AuxiliaryPaneRole,
  deriveLayout,
  deriveWorkspacePaneLayout,
  type FileInspectorPaneLayout,
  type WorkspaceLayout,
  type WorkspacePaneLayout
} from "./paneGeometry"

type Release = () => void

/** How the workspace around a screen is laid out, and what the screen can ask of it. */
interface AdaptiveWorkspace {
  readonly layout: WorkspaceLayout
  readonly panes: WorkspacePaneLayout
  readonly fileInspector: FileInspectorPaneLayout
  readonly primarySidebarSearchQuery: string
  /** Sets what the third pane is for, until it is released or another screen sets it. */
  readonly activateAuxiliaryPaneRole: (role: AuxiliaryPaneRole) => Release
  /** Sets what the third pane shows, until it is released or another screen has something to show. */
  readonly registerWorkspaceInspector: (render: () => ReactNode) => Release
  readonly setPrimarySidebarSearchQuery: (text: string) => void
  readonly showAuxiliaryPane: (role: AuxiliaryPaneRole) => void
  readonly toggleAuxiliaryPane: () => void
  readonly togglePrimarySidebar: () => void
  readonly setAuxiliaryPaneWidth: (width: number) => void
}

/** One pane: nothing stands around the screen. */
const COMPACT_LAYOUT = deriveLayout({ width: 0, height: 0 })

const nothing = () => {}
const nothingToRelease = () => nothing

export const AdaptiveWorkspaceContext = createContext<AdaptiveWorkspace>({
  layout: COMPACT_LAYOUT,
  panes: deriveWorkspacePaneLayout({
    layout: COMPACT_LAYOUT,
    viewportWidth: 0,
    primarySidebarPreferredVisible: true,
    auxiliaryPanePreferredVisible: true
  }),
  fileInspector: { supported: false, width: null },
  primarySidebarSearchQuery: "",
  activateAuxiliaryPaneRole: nothingToRelease,
  registerWorkspaceInspector: nothingToRelease,
  setPrimarySidebarSearchQuery: nothing,
  showAuxiliaryPane: nothing,
  toggleAuxiliaryPane: nothing,
  togglePrimarySidebar: nothing,
  setAuxiliaryPaneWidth: nothing
})

export const useAdaptiveWorkspaceLayout = (): AdaptiveWorkspace => use(AdaptiveWorkspaceContext)
