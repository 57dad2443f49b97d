import { useWindowDimensions, View } from "react-native"
import { ComposerBottomSheet } from "../../../theme/overlays/ComposerBottomSheet"
import { AppTextInput } from "../../../theme/text/AppTextInput"
import { Button } from "../../../theme/views/Button"

const LONGEST_CLAUSE = 20_000

interface RewriteSheetProps {
  readonly text: string
  readonly onChange: (text: string) => void
  readonly isSaving: boolean
  readonly onClose: () => void
  readonly onSave: (text: string) => void
}

/** The clause in the lawyer's own words. */
export function RewriteSheet({ isSaving, onChange, onClose, onSave, text }: RewriteSheetProps) {
  const { height } = useWindowDimensions()
  const clause = text.trim()
  return (
    <ComposerBottomSheet visible title="改写条款" onClose={onClose}>
      <View className="shrink gap-3 pt-4">
        <AppTextInput
          accessibilityLabel="改写条款"
          placeholder="写下你想改成的条款"
          multiline
          autoFocus
          maxLength={LONGEST_CLAUSE}
          editable={!isSaving}
          textAlignVertical="top"
          value={text}
          onChangeText={onChange}
          className="shrink"
          style={{ height: height * 0.4 }}
        />
        <Button
          label="确认采纳"
          className="min-h-12"
          disabled={isSaving || clause === ""}
          onPress={() => onSave(clause)}
        />
      </View>
    </ComposerBottomSheet>
  )
}
