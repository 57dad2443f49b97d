import { type ReactNode, useState } from "react"
import { useWindowDimensions, View } from "react-native"
import type { BrandedModel } from "../../models/ModelBrandIcon"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { GlassSurface } from "../../theme/glass/GlassSurface"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { useIsFlat } from "../../theme/views/useIsFlat"
import {
  type ComposerControl,
  ComposerMicButton,
  ComposerModelPill,
  ComposerPlusButton,
  ComposerShortControl,
  ComposerSkillsButton
} from "./ComposerControls"
import { wordlessPills } from "./wordsInRow"

interface ComposerShellProps {
  /** The line above the text that names the case, where one can be chosen. */
  readonly caseLine?: ReactNode
  readonly attachments?: ReactNode
  /** The message field. */
  readonly children: ReactNode
  readonly onPressPlus?: (() => void) | undefined
  readonly onPressSkills?: (() => void) | undefined
  /** Choices of one word beside "+". If there is no room for all words, the first ones lose theirs first. */
  readonly controls?: ReadonlyArray<ComposerControl> | undefined
  readonly model?: BrandedModel | undefined
  /** What the model is called here, if not by its name. */
  readonly modelLabel?: string | undefined
  readonly onPressModel: () => void
  readonly onPressMic?: (() => void) | undefined
  /** The button that sends or stops. */
  readonly action: ReactNode
}

/** The width of a round button, with the gap beside it. */
const ROUND = 44
/** The padding and border on both sides of the lowest row. */
const EDGES = 18
/** The margin on either side of a box that is as wide as the window. */
const COMPOSER_SIDE_MARGIN = 16
/** What a model's own name shortens to beside other pills. */
const SHORTENED = "模型…"
/** A narrower box has no room for text beside the controls. */
const LEAST_WIDTH_FOR_ONE_ROW = 480

/**
 * The box of every composer: attachments, the text, and a row of controls. If room is short, names in that row are cut first,
 * then the text gets lower, down to one line that scrolls. The send button always stays whole. For this, every view around the
 * box must be able to shrink. Above the keyboard of a phone that lies on its side, attachments, text and controls stand side by
 * side.
 */
export function ComposerShell({
  action,
  attachments,
  caseLine,
  children,
  controls = [],
  model,
  modelLabel,
  onPressMic,
  onPressModel,
  onPressPlus,
  onPressSkills
}: ComposerShellProps) {
  const { width: window } = useWindowDimensions()
  const [width, setWidth] = useState(window - 2 * COMPOSER_SIDE_MARGIN)
  const letter = useAppearancePreferences().letterSize * 0.75
  const buttons = [onPressPlus, onPressSkills, onPressMic, true].filter(Boolean).length
  const pills = model ? [...controls, { word: modelLabel ?? SHORTENED }] : controls
  const isOneRow = useIsFlat() && width >= LEAST_WIDTH_FOR_ONE_ROW
  const wordless = wordlessPills(pills, (isOneRow ? width / 2 : width) - EDGES - buttons * ROUND, letter)
  return (
    <GlassSurface
      className="min-h-0 shrink border border-composer-border"
      style={{ borderRadius: 24 }}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
    >
      {/* The same views either way: a new field would close the keyboard. */}
      <View className={joinClasses("min-h-0 shrink", isOneRow && "flex-row")}>
        {isOneRow && <View className="-mt-1.5 mb-1.5 max-w-[104px]">{attachments}</View>}
        <View className={joinClasses("min-h-0 shrink", isOneRow && "min-w-0 flex-1")}>
          {caseLine}
          {!isOneRow && <View className="shrink-0">{attachments}</View>}
          <View
            className={joinClasses(
              "min-h-0 shrink px-[13px]",
              isOneRow ? (caseLine ? "py-1" : "py-[11px]") : caseLine ? "pt-2" : "pt-4"
            )}
          >
            {children}
          </View>
        </View>
        <View
          className={joinClasses(
            "shrink-0 flex-row items-center gap-2 px-2 pt-2 pb-2",
            isOneRow && "max-w-[50%] self-end"
          )}
        >
          {/* Phones give a row whose content grows all the room that it may have. Here the text needs it. */}
          <View className={joinClasses("min-w-0 shrink flex-row items-center gap-2", !isOneRow && "grow")}>
            {onPressPlus && <ComposerPlusButton onPress={onPressPlus} />}
            {onPressSkills && <ComposerSkillsButton onPress={onPressSkills} />}
            {controls.map((control, index) => (
              <ComposerShortControl key={control.word} control={control} hasWord={index >= wordless} />
            ))}
            {model && (
              <ComposerModelPill
                model={model}
                label={modelLabel}
                hasWord={controls.length >= wordless}
                isAlone={controls.length === 0}
                onPress={onPressModel}
              />
            )}
          </View>
          {onPressMic && <ComposerMicButton onPress={onPressMic} />}
          {action}
        </View>
      </View>
    </GlassSurface>
  )
}

/** Says why a message that is ready cannot go out yet. */
export function ComposerSendBlockedHint({
  hasContent,
  reason
}: {
  readonly hasContent: boolean
  readonly reason: string | null
}) {
  return (
    <View accessibilityLiveRegion="polite">
      {hasContent && reason !== null && (
        <AfterAMoment>
          <AppText className="mb-2 self-start rounded-full border border-border bg-card px-3 py-1.5 text-xs text-foreground-muted">
            {reason}
          </AppText>
        </AfterAMoment>
      )}
    </View>
  )
}
