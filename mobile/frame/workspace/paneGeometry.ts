import { SIDE_STRIP_MIN_INSET, type SideInsets } from "../shellLayout"

// The split workspace: a list on the left, what is chosen there beside it, and on the right a third pane where there is
// room. All lengths are layout points.

const SPLIT_LAYOUT_MIN_WIDTH = 720
const SPLIT_LAYOUT_MIN_HEIGHT = 600

const SPLIT_SIDEBAR_MIN_WIDTH = 280
const SPLIT_SIDEBAR_MAX_WIDTH = 380
const SPLIT_SIDEBAR_WIDTH_RATIO = 0.32

/** A supplementary pane appears only if the room to the right of the list is at least this wide. */
const AUXILIARY_PANE_MIN_CONTENT_WIDTH = 960
const AUXILIARY_PANE_MIN_WIDTH = 260
const AUXILIARY_PANE_MAX_WIDTH = 480
const AUXILIARY_PANE_WIDTH_RATIO = 0.28
/** Only the user makes the pane wider than this. */
const AUXILIARY_PANE_DEFAULT_MAX_WIDTH = 320
const AUXILIARY_PANE_MIN_REMAINING_WIDTH = 560
const FILE_INSPECTOR_MIN_VIEWPORT_WIDTH = 820

export interface WorkspaceLayout {
  readonly variant: "compact" | "split"
  readonly usesSplitView: boolean
  /** The width of the list. Null without a list pane. */
  readonly listPaneWidth: number | null
  readonly shellPadding: 0
}

/** An inspector may hide the list to make room for itself; a supplementary pane appears only where there is room for both. */
export type AuxiliaryPaneRole = "inspector" | "supplementary"

export interface WorkspacePaneLayout {
  readonly primarySidebarVisible: boolean
  /** True if the list would be shown, but the third pane leaves too little beside it. */
  readonly primarySidebarSuppressedByAuxiliary: boolean
  /** The width of all that is right of the list, the third pane included. */
  readonly contentPaneWidth: number
  readonly supportsAuxiliaryPane: boolean
  readonly auxiliaryPaneVisible: boolean
  /** The width of the third pane. Null where there is no room for it. */
  readonly auxiliaryPaneWidth: number | null
}

export interface FileInspectorPaneLayout {
  readonly supported: boolean
  readonly width: number | null
}

const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)

const lengthOr0 = (value: number) => (Number.isFinite(value) ? Math.max(0, value) : 0)

const hasSideStripInset = (insets?: SideInsets): boolean =>
  insets !== undefined && Math.max(insets.left, insets.right) >= SIDE_STRIP_MIN_INSET

export const deriveLayout = ({
  height,
  insets,
  width
}: {
  readonly width: number
  readonly height: number
  readonly insets?: SideInsets
}): WorkspaceLayout => {
  const isSplit =
    !hasSideStripInset(insets) && width >= SPLIT_LAYOUT_MIN_WIDTH && height >= SPLIT_LAYOUT_MIN_HEIGHT
  if (!isSplit) return { variant: "compact", usesSplitView: false, listPaneWidth: null, shellPadding: 0 }
  const share = Math.round(SPLIT_SIDEBAR_WIDTH_RATIO * width)
  return {
    variant: "split",
    usesSplitView: true,
    listPaneWidth: clamp(share, SPLIT_SIDEBAR_MIN_WIDTH, SPLIT_SIDEBAR_MAX_WIDTH),
    shellPadding: 0
  }
}

/** The preferred width of the third pane, or less where the content beside it would become too narrow. */
export const constrainAuxiliaryPaneWidth = ({
  availableWidth,
  preferredWidth
}: {
  readonly preferredWidth: number
  readonly availableWidth: number
}): number => {
  const spare = lengthOr0(availableWidth) - AUXILIARY_PANE_MIN_REMAINING_WIDTH
  const most = Math.max(AUXILIARY_PANE_MIN_WIDTH, Math.min(AUXILIARY_PANE_MAX_WIDTH, spare))
  const wished = Number.isFinite(preferredWidth) ? preferredWidth : AUXILIARY_PANE_MIN_WIDTH
  return clamp(Math.round(wished), AUXILIARY_PANE_MIN_WIDTH, most)
}

const auxiliaryPaneWidthIn = (availableWidth: number, preferredWidth: number | undefined) =>
  constrainAuxiliaryPaneWidth({
    availableWidth,
    preferredWidth:
      preferredWidth ??
      Math.min(AUXILIARY_PANE_WIDTH_RATIO * availableWidth, AUXILIARY_PANE_DEFAULT_MAX_WIDTH)
  })

export const deriveFileInspectorPaneLayout = ({
  layout,
  preferredWidth,
  reservedLeadingWidth = 0,
  viewportWidth
}: {
  readonly layout: WorkspaceLayout
  readonly viewportWidth: number
  readonly preferredWidth?: number | undefined
  /** The width that the list takes of the window. */
  readonly reservedLeadingWidth?: number | undefined
}): FileInspectorPaneLayout => {
  if (!layout.usesSplitView || viewportWidth < FILE_INSPECTOR_MIN_VIEWPORT_WIDTH)
    return { supported: false, width: null }
  const available = Math.max(0, viewportWidth - lengthOr0(reservedLeadingWidth))
  return { supported: true, width: auxiliaryPaneWidthIn(available, preferredWidth) }
}

export const deriveWorkspacePaneLayout = ({
  auxiliaryPanePreferredVisible,
  auxiliaryPanePreferredWidth,
  auxiliaryPaneRole = "supplementary",
  layout,
  primarySidebarPreferredVisible,
  viewportWidth
}: {
  readonly layout: WorkspaceLayout
  readonly viewportWidth: number
  readonly primarySidebarPreferredVisible: boolean
  readonly auxiliaryPanePreferredVisible: boolean
  readonly auxiliaryPaneRole?: AuxiliaryPaneRole | undefined
  readonly auxiliaryPanePreferredWidth?: number | undefined
}): WorkspacePaneLayout => {
  const viewport = Math.max(0, viewportWidth)
  const sidebarWanted = layout.usesSplitView && primarySidebarPreferredVisible
  const listWidth = sidebarWanted ? (layout.listPaneWidth ?? 0) : 0
  const besideList = Math.max(0, viewport - listWidth)

  if (auxiliaryPaneRole === "supplementary") {
    const supported = layout.usesSplitView && besideList >= AUXILIARY_PANE_MIN_CONTENT_WIDTH
    return {
      primarySidebarVisible: sidebarWanted,
      primarySidebarSuppressedByAuxiliary: false,
      contentPaneWidth: besideList,
      supportsAuxiliaryPane: supported,
      auxiliaryPaneVisible: supported && auxiliaryPanePreferredVisible,
      auxiliaryPaneWidth: supported ? auxiliaryPaneWidthIn(besideList, auxiliaryPanePreferredWidth) : null
    }
  }

  const { supported, width } = deriveFileInspectorPaneLayout({
    layout,
    viewportWidth: viewport,
    preferredWidth: auxiliaryPanePreferredWidth,
    reservedLeadingWidth: listWidth
  })
  const visible = supported && auxiliaryPanePreferredVisible
  const suppressed =
    sidebarWanted &&
    visible &&
    width !== null &&
    viewport - listWidth - width < AUXILIARY_PANE_MIN_REMAINING_WIDTH
  return {
    primarySidebarVisible: sidebarWanted && !suppressed,
    primarySidebarSuppressedByAuxiliary: suppressed,
    contentPaneWidth: suppressed ? viewport : besideList,
    supportsAuxiliaryPane: supported,
    auxiliaryPaneVisible: visible,
    auxiliaryPaneWidth: width
  }
}
