import * as Data from "effect/Data"
import { clipboard } from "../../platform/exchange/clipboard"
import { haptics } from "../../platform/screen/haptics"
import { showTopToast } from "../overlays/topToast"

export interface CopyTextOptions {
  /** What is copied, for the log; never the text itself. */
  readonly target: string
  readonly feedback?: "light-impact" | "selection"
}

class CopyTextClipboardWriteError extends Data.TaggedError("CopyTextClipboardWriteError")<{
  readonly target: string
  readonly cause: unknown
}> {
  override get message() {
    return `Failed to copy ${this.target} to the clipboard.`
  }
}

class CopyTextHapticFeedbackError extends Data.TaggedError("CopyTextHapticFeedbackError")<{
  readonly target: string
  readonly feedback: "light-impact" | "selection"
  readonly cause: unknown
}> {
  override get message() {
    return `Failed to trigger ${this.feedback} haptic feedback after copying ${this.target}.`
  }
}

/** Copies a text, with a short vibration. If that fails, tells the user and resolves to false. Never rejects. */
export const tryCopyTextWithHaptic = async (
  text: string,
  { target, feedback = "light-impact" }: CopyTextOptions
): Promise<boolean> => {
  // Nothing is awaited before the text is written: a browser lets a page write to the clipboard only while a press is handled.
  const written = clipboard.writeText(text)
  const felt = feedback === "selection" ? haptics.selection() : haptics.impact("light")
  felt.catch((cause: unknown) => {
    const error = new CopyTextHapticFeedbackError({ target, feedback, cause })
    console.error(error.message, { _tag: error._tag, target, feedback, stack: error.stack })
  })
  try {
    await written
    return true
  } catch (cause) {
    const error = new CopyTextClipboardWriteError({ target, cause })
    console.error(error.message, { _tag: error._tag, target, stack: error.stack })
    showTopToast("复制失败")
    return false
  }
}

/** Copies a text and shows "已复制": for buttons that do not show by themselves that the text was copied. */
export const copyTextWithHaptic = (text: string, options: CopyTextOptions): void => {
  void tryCopyTextWithHaptic(text, options).then((isCopied) => isCopied && showTopToast("已复制"))
}
