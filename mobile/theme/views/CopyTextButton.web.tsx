import { SymbolView } from "../icons/SymbolView"
import type * as Native from "./CopyTextButton"
import { useCopyText } from "./useCopyText"

/** A plain button: a text can have dozens of them, and a Pressable costs a browser as much as a page of text. */
export const CopyTextButton: typeof Native.CopyTextButton = ({ accessibilityLabel, text, tintColor }) => {
  const { copied, copy } = useCopyText()
  return (
    <button
      type="button"
      aria-label={copied ? "已复制" : accessibilityLabel}
      disabled={text === ""}
      onClick={() => void copy(text, { target: "text" })}
      className="flex h-11 w-11 cursor-pointer items-center justify-center rounded-lg active:opacity-50"
    >
      <SymbolView name={copied ? "checkmark" : "doc.on.doc"} size={14} tintColor={tintColor} />
    </button>
  )
}
