import { showAlert } from "../../platform/screen/alerts"

/** Stays until it is answered: a touch beside it must not cost the pages. */
const askForMore = (taken: number, hasRoom: boolean): Promise<"more" | "done" | "none"> =>
  new Promise((resolve) =>
    showAlert(`已拍 ${taken} 页`, "还有下一页吗？", [
      { text: "取消", style: "destructive", onPress: () => resolve("none") },
      { text: `完成（已拍 ${taken} 页）`, onPress: () => resolve("done") },
      ...(hasRoom ? [{ text: "再拍一页", onPress: () => resolve("more") }] : [])
    ])
  )

/**
 * Has the lawyer photograph one page after another. `photograph` answers with how many there are now, or with null once
 * the camera was closed without a picture. False if she wants none of them after all.
 */
export const photographPages = async (
  most: number,
  photograph: () => Promise<number | null>
): Promise<boolean> => {
  for (;;) {
    const taken = await photograph()
    if (taken === null) return true
    const answer = await askForMore(taken, taken < most)
    if (answer !== "more") return answer === "done"
  }
}
