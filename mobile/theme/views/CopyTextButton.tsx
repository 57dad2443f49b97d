import { Pressable } from "react-native"
import { SymbolView } from "../icons/SymbolView"
import { useCopyText } from "./useCopyText"

interface CopyTextButtonProps {
  readonly text: string
  readonly accessibilityLabel: string
  readonly tintColor: string
}

export function CopyTextButton({ accessibilityLabel, text, tintColor }: CopyTextButtonProps) {
  const { copied, copy } = useCopyText()
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={copied ? "已复制" : accessibilityLabel}
      disabled={text === ""}
      onPress={() => void copy(text, { target: "text" })}
      className="h-11 w-11 items-center justify-center rounded-lg active:opacity-50"
    >
      <SymbolView name={copied ? "checkmark" : "doc.on.doc"} size={14} tintColor={tintColor} />
    </Pressable>
  )
}
