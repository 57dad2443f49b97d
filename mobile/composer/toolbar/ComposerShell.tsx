import type { ReactNode } from "react"
import { View } from "react-native"
import { GlassSurface } from "../../theme/glass/GlassSurface"
import { AppText } from "../../theme/text/AppText"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import type { BrandedModel } from "../models/ModelBrandIcon"
import {
  ComposerInlineControl,
  ComposerMicButton,
  ComposerModelPill,
  ComposerPlusButton
} from "./ComposerControls"

interface ComposerShellProps {
  readonly attachments?: ReactNode
  /** The message field. */
  readonly children: ReactNode
  readonly onPressPlus?: (() => void) | undefined
  /** Stands beside the button that adds. */
  readonly controls?: ReactNode
  readonly projectLabel?: string | undefined
  readonly onPressProject?: (() => void) | undefined
  readonly model?: BrandedModel | undefined
  /** What the model is called here, if not by its name. */
  readonly modelLabel?: string | undefined
  readonly onPressModel: () => void
  readonly onPressMic?: (() => void) | undefined
  /** The button that sends or stops. */
  readonly action: ReactNode
}

/** The box of every composer: attachments, the text, and below it what belongs to the message. */
export function ComposerShell({
  action,
  attachments,
  children,
  controls,
  model,
  modelLabel,
  onPressMic,
  onPressModel,
  onPressPlus,
  onPressProject,
  projectLabel
}: ComposerShellProps) {
  return (
    <GlassSurface
      fallbackClassName="bg-composer-surface"
      className="border border-composer-border"
      style={{ borderRadius: 24 }}
    >
      {attachments}
      <View className="px-[13px] pt-4">{children}</View>
      <View className="flex-row items-center gap-2 px-2 pt-2 pb-2">
        {onPressPlus && <ComposerPlusButton onPress={onPressPlus} />}
        {controls}
        {projectLabel !== undefined && onPressProject && (
          <ComposerInlineControl icon="folder" label={projectLabel} onPress={onPressProject} />
        )}
        {model && (
          <ComposerModelPill
            model={model}
            label={modelLabel}
            isAlone={!controls && projectLabel === undefined}
            onPress={onPressModel}
          />
        )}
        <View className="flex-1" />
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
