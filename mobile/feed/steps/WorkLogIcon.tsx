import { View } from "react-native"
import { OrvelWordmark } from "../../theme/brand/OrvelWordmark"
import { SymbolView } from "../../theme/icons/SymbolView"
import { symbolOf, type WorkIcon } from "./workIcons"

interface WorkLogIconProps {
  readonly icon: WorkIcon
  readonly colorClassName?: string | undefined
}

/** Says at a glance what kind of work a step was. The words beside it say the rest. */
export function WorkLogIcon({ colorClassName = "accent-icon-subtle", icon }: WorkLogIconProps) {
  return (
    <View aria-hidden className="h-5 w-5 items-center justify-center">
      {icon === "orvel-code" ? (
        <OrvelWordmark height={12} colorClassName={colorClassName} />
      ) : (
        <SymbolView name={symbolOf(icon)} size={15} tintColorClassName={colorClassName} />
      )}
    </View>
  )
}
