import type { NativeStackHeaderProps } from "@react-navigation/native-stack"
import { useGoBack } from "../theme/navigation/useGoBack"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"
import { ROOT_ROUTES } from "./routes"

/** The kit's header, for screens that draw none of their own. */
export function StackHeader({ options, route }: NativeStackHeaderProps) {
  const goBack = useGoBack(ROOT_ROUTES[route.name]?.tab)
  return <AndroidScreenHeader title={options.title ?? ""} onBack={goBack} />
}
