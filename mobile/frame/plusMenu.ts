import type { MenuActionItem } from "../theme/views/menu/menuActions"

/** What can be begun anywhere. */
export type PlusMenuId = "record-note" | "scan-pdf" | "import-wechat" | "add-event" | "add-todo"

const NEEDS_COMPUTER = "连上电脑才能用"

interface PlusMenuState {
  /** A note is being spoken right now. */
  readonly recording: boolean
  /** Some computer takes spoken notes, now or later. */
  readonly canRecord: boolean
  /** Some computer takes events and to-dos now. */
  readonly canCreate: boolean
}

export const tabPlusMenuItems = ({
  canCreate,
  canRecord,
  recording
}: PlusMenuState): ReadonlyArray<MenuActionItem & { readonly id: PlusMenuId }> => {
  const noteSubtitle = () => {
    if (recording) return "正在记"
    return canRecord ? "说完自动归案" : NEEDS_COMPUTER
  }
  const creates = canCreate ? {} : { subtitle: NEEDS_COMPUTER, attributes: { disabled: true } }
  return [
    {
      id: "record-note",
      title: "记一笔",
      subtitle: noteSubtitle(),
      ...((recording || !canRecord) && { attributes: { disabled: true } })
    },
    { id: "scan-pdf", title: "拍材料" },
    { id: "import-wechat", title: "导微信文件" },
    { id: "add-event", title: "加日程", ...creates },
    { id: "add-todo", title: "加待办", ...creates }
  ]
}
