import { View } from "react-native"
import { AndroidScreenHeader, type ScreenHeaderProps } from "../../theme/views/ScreenHeader"
import { CasePicker, type CasePickerProps } from "./CasePicker"

/** A screen on which a case is chosen. */
export function CasePickerPage({
  onBack,
  subtitle,
  title,
  ...picker
}: CasePickerProps & Pick<ScreenHeaderProps, "onBack" | "subtitle" | "title">) {
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader title={title} subtitle={subtitle} onBack={onBack} />
      <CasePicker {...picker} />
    </View>
  )
}
