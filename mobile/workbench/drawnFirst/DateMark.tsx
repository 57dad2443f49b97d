import { View } from "react-native"
import { joinClasses } from "../../theme/joinClasses"

/** A mark for a date that can't be ticked, in place of the box. */
export function DateMark({ isRed }: { readonly isRed: boolean }) {
  return (
    <View
      className={joinClasses(
        "h-6 w-6 items-center justify-center rounded-full border-[1.5px] opacity-45",
        isRed ? "border-danger-foreground" : "border-foreground"
      )}
    >
      <View
        className={joinClasses("h-1.5 w-1.5 rounded-full", isRed ? "bg-danger-foreground" : "bg-foreground")}
      />
    </View>
  )
}
