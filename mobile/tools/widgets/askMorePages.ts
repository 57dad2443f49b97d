import { showAlert } from "../../platform/screen/alerts"

/** Stays until it is answered: a touch beside it must not cost the pages. */
export const askMorePages = (taken: number, hasRoom: boolean): Promise<"more" | "done" | "none"> =>
  new Promise((resolve) =>
    showAlert(`已拍 ${taken} 页`, "还有下一页吗？", [
      { text: "取消", style: "destructive", onPress: () => resolve("none") },
      { text: `完成（已拍 ${taken} 页）`, onPress: () => resolve("done") },
      ...(hasRoom ? [{ text: "再拍一页", onPress: () => resolve("more") }] : [])
    ])
  )
