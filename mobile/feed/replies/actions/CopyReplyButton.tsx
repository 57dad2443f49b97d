import { useEffect, useState } from "react"
import { tryCopyTextWithHaptic } from "../../../theme/copyText"
import { showTopToast } from "../../../theme/overlays/topToast"
import { RowButton } from "./RowButton"

const COPIED_MS = 1200

/** The text is made when it is asked for: few answers are ever copied. */
export function CopyReplyButton({ textOf }: { readonly textOf: () => string }) {
  /** Counts the copies that still show: each begins the moment anew. */
  const [copies, setCopies] = useState(0)
  useEffect(() => {
    if (copies === 0) return
    const timer = setTimeout(() => setCopies(0), COPIED_MS)
    return () => clearTimeout(timer)
  }, [copies])
  const copy = async () => {
    if (!(await tryCopyTextWithHaptic(textOf(), { target: "reply" }))) {
      showTopToast("没有复制成功，请再试一次")
      return
    }
    showTopToast("已复制")
    setCopies((count) => count + 1)
  }
  return (
    <RowButton
      icon={copies > 0 ? "checkmark" : "doc.on.doc"}
      label={copies > 0 ? "已复制" : "复制消息"}
      onPress={() => void copy()}
    />
  )
}
