import {
  type AuxiliaryPaneRole,
  deriveFileInspectorPaneLayout,
  deriveWorkspacePaneLayout,
  type WorkspaceLayout
} from "../../frame/workspace/paneGeometry"

/** Which panes are wanted. Which of them are shown also depends on the window. */
export interface PaneWishes {
  readonly sidebar: boolean
  readonly auxiliary: Readonly<Record<AuxiliaryPaneRole, boolean>>
  /** The widths to which the user has dragged the panes. */
  readonly widths: Readonly<Partial<Record<AuxiliaryPaneRole, number>>>
  /** What a screen wants to use the third pane for. If null, the path of the screen decides. */
  readonly role: AuxiliaryPaneRole | null
  /** Only the screen that claimed the pane last can give it back. */
  readonly claim: symbol | null
}

export const FIRST_WISHES: PaneWishes = {
  sidebar: true,
  auxiliary: { inspector: true, supplementary: true },
  widths: {},
  role: null,
  claim: null
}

const roleOfPath = (pathname: string): AuxiliaryPaneRole =>
  /\/files(?:\/|$)/.test(pathname) ? "inspector" : "supplementary"

export const arrangePanes = (
  wishes: PaneWishes,
  {
    layout,
    pathname,
    viewportWidth
  }: { readonly layout: WorkspaceLayout; readonly pathname: string; readonly viewportWidth: number }
) => {
  const role = wishes.role ?? roleOfPath(pathname)
  return {
    role,
    panes: deriveWorkspacePaneLayout({
      layout,
      viewportWidth,
      primarySidebarPreferredVisible: wishes.sidebar,
      auxiliaryPanePreferredVisible: wishes.auxiliary[role],
      auxiliaryPaneRole: role,
      auxiliaryPanePreferredWidth: wishes.widths[role]
    }),
    fileInspector: deriveFileInspectorPaneLayout({
      layout,
      viewportWidth,
      preferredWidth: wishes.widths.inspector,
      reservedLeadingWidth: wishes.sidebar ? (layout.listPaneWidth ?? 0) : 0
    })
  }
}

type Change = (wishes: PaneWishes) => PaneWishes

const wantAuxiliary =
  (role: AuxiliaryPaneRole, wanted: boolean): Change =>
  (wishes) => ({ ...wishes, auxiliary: { ...wishes.auxiliary, [role]: wanted } })

export const closeInspector = wantAuxiliary("inspector", false)

export const hideSidebar: Change = (wishes) => ({ ...wishes, sidebar: false })

/** Shows the list. If the inspector has pushed it away, the inspector closes. */
export const showSidebar =
  (isSuppressed: boolean): Change =>
  (wishes) => ({ ...(isSuppressed ? closeInspector(wishes) : wishes), sidebar: true })

export const toggleSidebar =
  (isSuppressed: boolean): Change =>
  (wishes) =>
    wishes.sidebar && !isSuppressed ? hideSidebar(wishes) : showSidebar(isSuppressed)(wishes)

export const claimAuxiliary =
  (role: AuxiliaryPaneRole, claim: symbol): Change =>
  (wishes) => ({ ...wishes, role, claim })

export const releaseAuxiliary =
  (claim: symbol): Change =>
  (wishes) =>
    wishes.claim === claim ? { ...wishes, role: null, claim: null } : wishes

/** The role holds until the screen that claimed the pane gives it back. */
export const showAuxiliary =
  (role: AuxiliaryPaneRole): Change =>
  (wishes) => ({ ...wantAuxiliary(role, true)(wishes), role })

export const toggleAuxiliary =
  (role: AuxiliaryPaneRole): Change =>
  (wishes) =>
    wantAuxiliary(role, !wishes.auxiliary[role])(wishes)

export const resizeAuxiliary =
  (role: AuxiliaryPaneRole, width: number): Change =>
  (wishes) => ({ ...wishes, widths: { ...wishes.widths, [role]: width } })
