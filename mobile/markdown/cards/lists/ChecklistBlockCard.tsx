import { View } from "react-native"
import { useUniwindTheme } from "../../../theme/appearance/appearance"
import { LineIcon } from "../../../theme/icons/LineIcon"
import { joinClasses } from "../../../theme/joinClasses"
import { plainInlineText } from "../../blocks/inlineMarks"
import { BlockFooterAction } from "../actions/BlockFooterAction"
import type { CardProps } from "../cardProps"
import { RichCard, RichInlineText } from "../RichCard"

export function ChecklistBlockCard({ block, context }: CardProps<"checklist">) {
  const colours = useUniwindTheme()
  return (
    <RichCard>
      <View className="gap-2.5">
        {block.items.map(({ done, text }, index) => (
          <View
            key={index}
            accessible
            accessibilityRole="text"
            accessibilityLabel={`${done ? "已完成" : "待办"}：${plainInlineText(text)}`}
            className="flex-row gap-2.5"
          >
            <View
              // Browsers read what is in the row, and not the row's name.
              accessibilityRole="image"
              accessibilityLabel={done ? "已完成" : "待办"}
              className={joinClasses(
                "mt-0.5 h-[18px] w-[18px] items-center justify-center rounded-[5px]",
                done ? "bg-adaptive-emerald-600-400" : "border border-foreground-tertiary"
              )}
            >
              {done && <LineIcon name="sf_checkmark" size={12} color={colours["--color-card"]} />}
            </View>
            <RichInlineText
              text={text}
              className={joinClasses("min-w-0 flex-1 text-base", done && "text-foreground-secondary")}
            />
          </View>
        ))}
      </View>
      <BlockFooterAction context={context} action="task" />
    </RichCard>
  )
}
