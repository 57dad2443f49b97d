import { letGoOfPhotograph } from "../../outbox/attachments/awaitedPhotograph"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import type { PickedAttachments } from "../../outbox/attachments/pickAttachments"
import { showAlert } from "../../platform/screen/alerts"
import { showTopToast } from "../../theme/overlays/topToast"
import { deletePages, keepPages } from "./keptPages"

/** Asks the lawyer, and resolves to whether she wants to delete them. What took work never goes at one touch. */
export const askToDeletePages = (what: string): Promise<boolean> =>
  new Promise((resolve) =>
    showAlert(`删除${what}？`, "删除后要重新拍照或选择。", [
      { text: "保留", style: "cancel", onPress: () => resolve(false) },
      { text: "删除", style: "destructive", onPress: () => resolve(true) }
    ])
  )

/** Stays until it is answered: a touch beside it must not cost the pages. */
const askMorePages = (count: number, hasRoom: boolean): Promise<"more" | "done" | "none"> =>
  new Promise((resolve) =>
    showAlert(`已拍 ${count} 页`, "还有下一页吗？", [
      { text: "取消", style: "destructive", onPress: () => resolve("none") },
      { text: `完成（已拍 ${count} 页）`, onPress: () => resolve("done") },
      ...(hasRoom ? [{ text: "再拍一页", onPress: () => resolve("more") }] : [])
    ])
  )

interface Series {
  /** The draft that keeps the pages. */
  readonly draftKey: string
  /** How many pages there were before this call. */
  readonly earlier: number
  /** How many pages there may be in all. */
  readonly most: number
  /** Takes the next photograph. `taken` is the number of pages that this call has added. */
  readonly photograph: (taken: number) => Promise<PickedAttachments>
}

interface Photographed {
  readonly pages: ReadonlyArray<DraftComposerAttachment>
  /** False where a page could not be read. */
  readonly isWhole: boolean
}

/**
 * Has the lawyer photograph one page after another, until she closes the camera or says that it was the last. Each is on the
 * disk before it is counted. If she cancels, the pages of this call are deleted, and those from before stay.
 */
export const photographPages = async ({
  draftKey,
  earlier,
  most,
  photograph
}: Series): Promise<Photographed> => {
  const pages: Array<DraftComposerAttachment> = []
  let isWhole = true
  for (;;) {
    const picked = await photograph(pages.length)
    const { attachments, error } = picked
    if (error !== null) {
      isWhole = false
      showTopToast(error, 3000)
    }
    await keepPages(draftKey, attachments)
    await letGoOfPhotograph(picked)
    pages.push(...attachments)
    const isClosed = attachments.length === 0 && error === null
    if (isClosed || pages.length === 0) return { pages, isWhole }

    const count = earlier + pages.length
    let answer = await askMorePages(count, count < most)
    while (answer === "none" && pages.length > 1 && !(await askToDeletePages(`刚拍的 ${pages.length} 页`)))
      answer = await askMorePages(count, count < most)
    if (answer === "done") return { pages, isWhole }
    if (answer === "none") {
      deletePages(draftKey, pages)
      return { pages: [], isWhole }
    }
  }
}
