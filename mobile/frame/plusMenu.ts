import type { MenuActionItem } from "../theme/views/menu/menuActions"

/** The entries of the plus menu: what can be begun anywhere. */
export type PlusMenuId = "record-note" | "scan-pdf" | "import-wechat" | "add-event" | "add-todo"

interface PlusMenuState {
  /** True while a note is being spoken. */
  readonly recording: boolean
  /** Why no computer takes spoken notes, now or later. */
  readonly noNotes: string | null
  /** Why no computer takes events and to-dos now. */
  readonly noDates: string | null
}

export const tabPlusMenuItems = ({
  noDates,
  noNotes,
  recording
}: PlusMenuState): ReadonlyArray<MenuActionItem & { readonly id: PlusMenuId }> => {
  const creates = noDates === null ? {} : { subtitle: noDates, attributes: { disabled: true } }
  return [
    {
      id: "record-note",
      title: "记一笔",
      subtitle: recording ? "正在记" : (noNotes ?? "说完自动归案"),
      ...((recording || noNotes !== null) && { attributes: { disabled: true } })
    },
    { id: "scan-pdf", title: "拍材料" },
    { id: "import-wechat", title: "导微信文件" },
    { id: "add-event", title: "加日程", ...creates },
    { id: "add-todo", title: "加待办", ...creates }
  ]
}
