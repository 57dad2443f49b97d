import type { NativeStackHeaderProps } from "@react-navigation/native-stack"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"
import { useGoBack } from "../theme/navigation/useGoBack"

/** The kit's header, for screens that draw none of their own. */
export function StackHeader({ options }: NativeStackHeaderProps) {
  const goBack = useGoBack()
  return (
    <AndroidScreenHeader
      title={options.title ?? ""}
      onBack={options.headerBackVisible === false ? undefined : goBack}
    />
  )
}
