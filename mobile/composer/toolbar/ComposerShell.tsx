import type { ReactNode } from "react"
import { View } from "react-native"
import { GlassSurface } from "../../theme/glass/GlassSurface"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import type { BrandedModel } from "../models/ModelBrandIcon"
import {
  ComposerMicButton,
  ComposerModelPill,
  ComposerPlusButton,
  ComposerSkillsButton
} from "./ComposerControls"

interface ComposerShellProps {
  /** Whom the text concerns, where that can be chosen. */
  readonly caseLine?: ReactNode
  readonly attachments?: ReactNode
  /** The message field. */
  readonly children: ReactNode
  readonly onPressPlus?: (() => void) | undefined
  readonly onPressSkills?: (() => void) | undefined
  /** Stands beside the button that adds. */
  readonly controls?: ReactNode
  readonly model?: BrandedModel | undefined
  /** What the model is called here, if not by its name. */
  readonly modelLabel?: string | undefined
  readonly onPressModel: () => void
  readonly onPressMic?: (() => void) | undefined
  /** The button that sends or stops. */
  readonly action: ReactNode
}

/**
 * The box of every composer: attachments, the text, and below it what belongs to the message. Where there is little room,
 * names in the lowest row give way and then the text, down to one line that scrolls. The rest stays as it is, and above
 * all the button that sends. For that, all that the box stands in has to shrink.
 */
export function ComposerShell({
  action,
  attachments,
  caseLine,
  children,
  controls,
  model,
  modelLabel,
  onPressMic,
  onPressModel,
  onPressPlus,
  onPressSkills
}: ComposerShellProps) {
  return (
    <GlassSurface
      fallbackClassName="bg-composer-surface"
      className="min-h-0 shrink border border-composer-border"
      style={{ borderRadius: 24 }}
    >
      {caseLine}
      <View className="shrink-0">{attachments}</View>
      <View className={joinClasses("min-h-0 shrink px-[13px]", caseLine ? "pt-2" : "pt-4")}>{children}</View>
      <View className="shrink-0 flex-row items-center gap-2 px-2 pt-2 pb-2">
        <View className="min-w-0 flex-1 flex-row items-center gap-2">
          {onPressPlus && <ComposerPlusButton onPress={onPressPlus} />}
          {onPressSkills && <ComposerSkillsButton onPress={onPressSkills} />}
          {controls}
          {model && (
            <ComposerModelPill model={model} label={modelLabel} isAlone={!controls} onPress={onPressModel} />
          )}
        </View>
        {onPressMic && <ComposerMicButton onPress={onPressMic} />}
        {action}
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
          <AppText className="mb-2 self-start rounded-full bg-subtle px-3 py-1.5 text-xs text-foreground-muted">
            {reason}
          </AppText>
        </AfterAMoment>
      )}
    </View>
  )
}
