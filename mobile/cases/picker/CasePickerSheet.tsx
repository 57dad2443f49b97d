import { useWindowDimensions, View } from "react-native"
import { ComposerBottomSheet } from "../../theme/overlays/ComposerBottomSheet"
import { CasePicker, type CasePickerProps } from "./CasePicker"

/** The `CasePicker` in a sheet, for a screen that asks for a case among other things. */
export function CasePickerSheet({
  onClose,
  title,
  ...picker
}: CasePickerProps & { readonly title: string; readonly onClose: () => void }) {
  const { height } = useWindowDimensions()
  return (
    <ComposerBottomSheet visible title={title} onClose={onClose}>
      <View className="-mx-4 shrink pt-2" style={{ height: height * 0.78 }}>
        <CasePicker {...picker} />
      </View>
    </ComposerBottomSheet>
  )
}
