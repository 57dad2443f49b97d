import type { NativeStackHeaderProps } from "@react-navigation/native-stack"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"

/** The kit's header, for screens that draw none of their own. */
export function StackHeader({ back, navigation, options }: NativeStackHeaderProps) {
  return (
    <AndroidScreenHeader
      title={options.title ?? ""}
      onBack={back && options.headerBackVisible !== false ? navigation.goBack : undefined}
    />
  )
}
