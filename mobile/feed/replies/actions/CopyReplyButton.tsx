import { showTopToast } from "../../../theme/overlays/topToast"
import { useCopyText } from "../../../theme/views/useCopyText"
import { RowButton } from "./RowButton"

/** The text is made when it is asked for: few answers are ever copied. */
export function CopyReplyButton({
  disabled,
  textOf
}: {
  readonly disabled: boolean
  readonly textOf: () => string
}) {
  const { copied, copy } = useCopyText()
  const copyReply = async () => {
    if (await copy(textOf(), { target: "reply" })) showTopToast("已复制")
  }
  return (
    <RowButton
      icon={copied ? "checkmark" : "doc.on.doc"}
      label={copied ? "已复制" : "复制消息"}
      disabled={disabled}
      onPress={() => void copyReply()}
    />
  )
}
