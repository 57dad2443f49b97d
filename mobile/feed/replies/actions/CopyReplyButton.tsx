import { showTopToast } from "../../../theme/overlays/topToast"
import { useCopyText } from "../../../theme/views/useCopyText"
import { RowButton } from "./RowButton"

/** Copies an answer. Its text is only made when the button is pressed: few answers are ever copied. */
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
