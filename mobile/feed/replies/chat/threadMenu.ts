import type { VeskoraThreadActionsCapability } from "@quarnix/contracts/environment/environmentDescriptor"
import { VESKORA_DESKTOP_SUPPORTS } from "../../../connection/computers/desktopSupports"
import type { SymbolName } from "../../../theme/icons/symbolIcons"

export interface ThreadMenuAction {
  readonly id: "share" | "rename" | "add-to-project" | "files" | "archive" | "delete"
  readonly title: string
  readonly image: SymbolName
  readonly disabled?: boolean
  /** Tells the user why the action can't be chosen. */
  readonly subtitle?: string
  readonly isDestructive?: boolean
}

/** The actions that are shown side by side, below the others. */
export const AT_FOOT: ReadonlySet<ThreadMenuAction["id"]> = new Set(["rename", "archive", "delete"])

interface ThreadMenuInput {
  /** What the computer can do with conversations; absent on older ones. */
  readonly capability: VeskoraThreadActionsCapability | undefined
  /** True for a conversation that belongs to no case yet. */
  readonly isWorkbench: boolean
  readonly running: boolean
  readonly pinned: boolean
  readonly archiveSupported?: boolean
}

/** What can be done with a conversation as a whole. */
export const buildThreadMenuActions = (input: ThreadMenuInput): ReadonlyArray<ThreadMenuAction> => {
  const { capability, isWorkbench, pinned, running } = input
  const { archiveSupported = VESKORA_DESKTOP_SUPPORTS.archiveThread } = input
  const actions: ReadonlyArray<ThreadMenuAction | false | undefined> = [
    { id: "share", title: "分享", image: "square.and.arrow.up" },
    capability?.rename && { id: "rename", title: "重命名", image: "pencil.line" },
    capability?.addToProject &&
      isWorkbench && {
        id: "add-to-project",
        title: "加入案件",
        image: "folder.badge.plus",
        ...(running && { disabled: true, subtitle: "运行中不可加入" })
      },
    { id: "files", title: "案卷文件", image: "folder" },
    archiveSupported && { id: "archive", title: "归档", image: "archivebox" },
    capability?.delete && !pinned && { id: "delete", title: "删除", image: "trash", isDestructive: true }
  ]
  return actions.filter((action) => action !== false && action !== undefined)
}
