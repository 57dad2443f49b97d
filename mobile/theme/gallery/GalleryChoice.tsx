import { Pressable, View } from "react-native"
import { joinClasses } from "../joinClasses"
import { AppText } from "../text/AppText"

export function GalleryChoice<A extends string | number>({
  label,
  options,
  chosen,
  choose
}: {
  readonly label: string
  readonly options: ReadonlyArray<{ readonly id: A; readonly label: string }>
  readonly chosen: A
  readonly choose: (id: A) => void
}) {
  return (
    <View accessibilityRole="radiogroup" accessibilityLabel={label} className="flex-row gap-1">
      {options.map((option) => {
        const isChosen = option.id === chosen
        return (
          <Pressable
            key={option.id}
            accessibilityRole="radio"
            aria-checked={isChosen}
            accessibilityLabel={option.label}
            onPress={() => choose(option.id)}
            className={joinClasses(
              "min-h-11 min-w-11 items-center justify-center rounded-full px-3 active:bg-subtle",
              isChosen && "bg-primary active:bg-primary"
            )}
          >
            <AppText className={joinClasses("text-sm", isChosen && "text-primary-foreground")}>
              {option.label}
            </AppText>
          </Pressable>
        )
      })}
    </View>
  )
}
