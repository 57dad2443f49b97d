import { use } from "react"
import { Pressable, View } from "react-native"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"
import {
  type ArtifactTemplateKind,
  type CodexArtifactTemplate,
  codexArtifactTemplatePresentationLabel
} from "./directives/artifactTemplates"
import { RepliesContext } from "./repliesStore"

const SYMBOLS: Readonly<Record<ArtifactTemplateKind, SymbolName>> = {
  document: "doc.text",
  "google-docs": "doc.text",
  presentation: "chart.bar.xaxis",
  spreadsheet: "chart.bar.xaxis",
  "google-slides": "chart.bar.xaxis",
  "google-sheets": "chart.bar.xaxis",
  site: "safari",
  image: "camera",
  email: "text.bubble",
  slack: "text.bubble"
}

/** A template for a document, table or the like, which the agent offers to use. */
export function ArtifactTemplateCard({ template }: { readonly template: CodexArtifactTemplate }) {
  const apply = use(RepliesContext)?.applyTemplate
  const { artifactKind, displayName } = template
  return (
    <View className="my-1 flex-row flex-wrap items-center gap-3 rounded-2xl border border-border-subtle bg-card p-3">
      <View className="h-10 w-10 items-center justify-center rounded-xl bg-subtle">
        <SymbolView name={SYMBOLS[artifactKind]} size={20} tintColorClassName="accent-icon" />
        <View className="absolute -right-1 -bottom-1 rounded-full bg-card p-0.5">
          <SymbolView name="sparkles" size={12} tintColorClassName="accent-icon-muted" />
        </View>
      </View>
      <View className="min-w-32 flex-1">
        <AppText numberOfLines={1} className="font-orvel-bold text-base">
          {displayName}
        </AppText>
        <AppText className="text-xs text-foreground-muted">
          {codexArtifactTemplatePresentationLabel(artifactKind)}
        </AppText>
      </View>
      {apply && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`使用${displayName}模板`}
          onPress={() => apply(template)}
          className="min-h-11 justify-center rounded-full bg-subtle px-4 active:opacity-60"
        >
          <AppText className="font-orvel-medium text-sm">使用模板</AppText>
        </Pressable>
      )}
    </View>
  )
}
