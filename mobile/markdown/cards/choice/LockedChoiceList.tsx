import { useState } from "react"
import { Pressable, View } from "react-native"
import { AppText } from "../../../theme/text/AppText"
import { useTouchTargetHitSlop } from "../../../theme/touchTarget"
import { ROW_LINE, Rows } from "../../../theme/views/rows/RowGroup"
import type { ChoiceBlock, ChoiceQuestion } from "../../blocks/kinds/choice"
import { RichCard, RichInlineText } from "../RichCard"

interface LockedProps {
  /** Tells the user why nothing can be chosen here. */
  readonly subtitle: string
}

function LockedQuestion({
  question: { options, prompt, title },
  subtitle
}: LockedProps & { readonly question: ChoiceQuestion }) {
  const [isOpen, setIsOpen] = useState(false)
  const touchTarget = useTouchTargetHitSlop({ minimumSlop: 6 })
  return (
    <>
      <View className="flex-row items-center gap-3">
        <View className="min-w-0 flex-1">
          <AppText numberOfLines={2} className="font-orvel-medium text-base">
            {title}
          </AppText>
          <AppText className="text-sm text-foreground-muted">{subtitle}</AppText>
        </View>
        <Pressable
          {...touchTarget}
          accessibilityRole="button"
          aria-expanded={isOpen}
          onPress={() => setIsOpen(!isOpen)}
          className="rounded-full bg-subtle px-3 py-1.5 active:opacity-70"
        >
          <AppText className="font-orvel-medium text-xs text-foreground-secondary">
            {isOpen ? "收起" : `展开 ${options.length} 项`}
          </AppText>
        </Pressable>
      </View>
      {isOpen && (
        <View className="mt-2 gap-1.5">
          <RichInlineText text={prompt} className="text-sm text-foreground-secondary" />
          {options.map(({ description, label }, index) => (
            <View key={index} className="flex-row gap-2">
              <AppText className="text-sm text-foreground-muted">{index + 1}.</AppText>
              <View className="min-w-0 flex-1">
                <AppText className="text-sm">{label}</AppText>
                {description !== "" && (
                  <AppText className="text-sm text-foreground-muted">{description}</AppText>
                )}
              </View>
            </View>
          ))}
        </View>
      )}
    </>
  )
}

/** The questions of a block, with nothing to choose. */
export function LockedChoiceList({ block, subtitle }: LockedProps & { readonly block: ChoiceBlock }) {
  return (
    <RichCard className="py-1.5">
      <Rows>
        {block.questions.map((question, index) => (
          <View key={index} className={`py-2.5 ${ROW_LINE}`}>
            <LockedQuestion question={question} subtitle={subtitle} />
          </View>
        ))}
      </Rows>
    </RichCard>
  )
}
