import type { VeskoraAssistantArtifact } from "@quarnix/contracts/product/assistantSnapshot"
import { useState } from "react"
import { Pressable, View } from "react-native"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { StewardCardSurface } from "../cards/parts/StewardCardSurface"
import { useSaid } from "../data/stewardCells"
import { changeDesk } from "../desk/stewardDesk"
import { StewardSerifText } from "../look/StewardSerifText"
import { StewardText } from "../look/StewardText"
import { ChipRow } from "../pages/ChipRow"
import { StewardPage, type StewardPageProps } from "../pages/StewardPage"
import { stageDisplayLabel } from "../rules/labels"
import { artifactsOfStage, isSettledArtifact, LIBRARY_STAGE_FILTERS, type LibraryStage } from "./artifacts"

function Paper({ artifact }: { readonly artifact: VeskoraAssistantArtifact }) {
  const palette = useStewardPalette()
  return (
    <View
      className="gap-1.5 px-3.5 pt-2.5 pb-3"
      style={{
        borderRadius: VESKORA_RADIUS["2xl"],
        borderWidth: 1,
        borderColor: palette.paperBorder,
        backgroundColor: palette.paperBg
      }}
    >
      <View className="flex-row items-center justify-between gap-3">
        <StewardText size={12} color="fgMuted" numberOfLines={1} style={{ flexShrink: 1 }}>
          {artifact.stage}
        </StewardText>
        <StewardText size={12} color="fgMuted" tabular numberOfLines={1}>
          {artifact.updatedAt}
        </StewardText>
      </View>
      <StewardSerifText color="fgSecondary" numberOfLines={2}>
        {artifact.paragraphsV2.join(" ")}
      </StewardSerifText>
    </View>
  )
}

interface ArtifactCardProps {
  readonly artifact: VeskoraAssistantArtifact
  readonly onPress: () => void
}

function ArtifactCard({ artifact, onPress }: ArtifactCardProps) {
  const { caseName, statusLabel, title } = artifact
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={[title, caseName, statusLabel].filter(Boolean).join("，")}
      onPress={onPress}
      className="active:opacity-85"
    >
      <StewardCardSurface variant="glass" radius={VESKORA_RADIUS.group} contentStyle={{ padding: 10 }}>
        <Paper artifact={artifact} />
        <View className="min-h-11 flex-row items-center gap-3 px-2 pt-2.5 pb-1">
          <View className="min-w-0 flex-1 gap-0.5">
            <StewardText size={15} weight="semibold" numberOfLines={1}>
              {title}
            </StewardText>
            {caseName !== "" && (
              <StewardText size={12.5} color="fgMuted" numberOfLines={1}>
                {caseName}
              </StewardText>
            )}
          </View>
          <StewardText
            size={12.5}
            weight="semibold"
            color={isSettledArtifact(artifact) ? "ok" : "signal"}
            numberOfLines={1}
            style={{ flexShrink: 0, maxWidth: "45%" }}
          >
            {statusLabel}
          </StewardText>
        </View>
      </StewardCardSurface>
    </Pressable>
  )
}

/** What the steward has written and the lawyer has confirmed. */
export function StewardLibraryTab({ desk }: StewardPageProps) {
  const [stage, setStage] = useState<LibraryStage>("全部")
  const artifacts = useSaid(desk.environmentId, "artifacts") ?? []
  const shown = artifactsOfStage(artifacts, stage)
  return (
    <StewardPage desk={desk}>
      <ChipRow
        label="办案环节"
        values={LIBRARY_STAGE_FILTERS}
        labelOf={stageDisplayLabel}
        selected={stage}
        margin={15}
        onSelect={setStage}
      />
      {shown.map((artifact) => (
        <ArtifactCard key={artifact.id} artifact={artifact} onPress={() => changeDesk(desk, { artifact })} />
      ))}
      {shown.length === 0 && (
        <View className="items-center px-8 py-14">
          <StewardText size={14} color="fgMuted" style={{ maxWidth: 320, textAlign: "center" }}>
            {artifacts.length === 0
              ? "律师助理拟好并确认的话术、请款函和文书稿会归集在这里。"
              : "该阶段下还没有文书稿。"}
          </StewardText>
        </View>
      )}
    </StewardPage>
  )
}
