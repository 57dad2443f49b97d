import { StackActions, useNavigation } from "@react-navigation/native"
import { useEffect } from "react"
import { ScrollView, View } from "react-native"
import { beginQuestion } from "../../composer/beginQuestion"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { AppText } from "../../theme/text/AppText"
import { copyTextWithHaptic } from "../../theme/text/copyText"
import { FittingText } from "../../theme/text/FittingText"
import { Button } from "../../theme/views/Button"
import { EmptyScreen } from "../../theme/views/EmptyState"
import { PAGE_WIDTH } from "../../theme/views/Screen"
import { SettingsSection } from "../../theme/views/SettingsSection"
import { formatCalculatorRecentEntry } from "../../tools/recentTools"
import { recordRecentToolUsage } from "../../tools/recentToolUses"
import { useCalculatorForm } from "../calculatorFormStore"
import { resultBarModel } from "../resultBar"
import { buildAskText, buildResultText, primaryLines } from "../resultText"
import type { CalculationResult, CalculatorForm, CalculatorSceneId } from "../scene"
import { calculateFor, isCalculatorScene, sceneLabel } from "../sceneRegistry"
import { warningLines } from "../warnings"
import { UnknownScene } from "./UnknownScene"
import { wholeFigures } from "./wholeFigures"

const TABULAR = { fontVariant: ["tabular-nums" as const] }

function SummaryCard({
  scene,
  result
}: {
  readonly scene: CalculatorSceneId
  readonly result: CalculationResult
}) {
  const lines = primaryLines(result.primary)
  return (
    <View className="gap-2 rounded-[24px] border-continuous bg-card p-5">
      <AppText className="text-sm text-foreground-muted">{sceneLabel(scene)}</AppText>
      <AppText selectable className="text-base">
        {wholeFigures(result.summary)}
      </AppText>
      {lines.map((line) => (
        <FittingText
          key={line}
          selectable
          numberOfLines={lines.length === 1 ? 1 : 2}
          minimumFontScale={0.6}
          style={TABULAR}
          className="font-orvel-bold text-3xl"
        >
          {wholeFigures(line)}
        </FittingText>
      ))}
      {warningLines(result).map((warning) => (
        <AppText key={warning} selectable className="text-base text-warning-foreground">
          {wholeFigures(warning)}
        </AppText>
      ))}
    </View>
  )
}

function ListCard({ title, lines }: { readonly title: string; readonly lines: ReadonlyArray<string> }) {
  if (lines.length === 0) return null
  return (
    <SettingsSection title={title} card>
      <View className="gap-3 p-5">
        {lines.map((line, position) => (
          <AppText key={position} selectable className="text-base">
            {wholeFigures(line)}
          </AppText>
        ))}
      </View>
    </SettingsSection>
  )
}

/** Remembers each result that is shown among the last uses of the phone's tools. */
const useRecentResult = (scene: CalculatorSceneId, { primary, summary }: CalculationResult) =>
  useEffect(() => {
    void recordRecentToolUsage({
      tool: "calculator",
      ...formatCalculatorRecentEntry({ sceneTitle: sceneLabel(scene), primary, summary }),
      projectTitle: null,
      at: new Date().toISOString()
    })
  }, [scene, primary, summary])

function ResultView({
  form,
  scene,
  result
}: {
  readonly form: CalculatorForm
  readonly scene: CalculatorSceneId
  readonly result: CalculationResult
}) {
  const navigation = useNavigation()
  const { bottom } = useSafeAreaInsets()
  useRecentResult(scene, result)
  const copy = () => copyTextWithHaptic(buildResultText(scene, result), { target: "计算结果" })
  return (
    <View className="flex-1 bg-screen">
      <ScrollView
        // Focusable, so that keys can scroll it: nothing in it takes the focus.
        tabIndex={0}
        contentContainerClassName={`${PAGE_WIDTH} gap-6 px-4 pt-2`}
        contentContainerStyle={{ paddingBottom: 120 + bottom }}
      >
        <SummaryCard scene={scene} result={result} />
        <ListCard title="计算过程" lines={result.steps} />
        <ListCard title="法律依据" lines={[...result.legalBasis, `参数版本：${result.parameterVersion}`]} />
      </ScrollView>
      <View
        className="absolute inset-x-0 bottom-0 bg-screen pt-3"
        style={{ paddingBottom: Math.max(bottom, 12) }}
      >
        <View className={`${PAGE_WIDTH} flex-row gap-2.5 px-4`}>
          <Button label="复制结果" look="quiet" className="min-h-12 flex-1" onPress={copy} />
          {/* A quick question, because the app does not know to which case the figures belong. */}
          <Button
            label="问律助"
            className="min-h-12 flex-1"
            onPress={() => beginQuestion(navigation, { kind: "quick" }, buildAskText(scene, form, result))}
          />
        </View>
      </View>
    </View>
  )
}

/** Shown when the form gives no result, as after a reload of the page or through a link. */
function NoResult({ form, scene }: { readonly scene: CalculatorSceneId; readonly form: CalculatorForm }) {
  const navigation = useNavigation()
  const model = resultBarModel(scene, form)
  return (
    <EmptyScreen
      title={model.state === "ready" || model.state === "empty" ? "表单是空的，填好后才有结果" : model.text}
      actionLabel={model.state === "error" ? "返回修改" : "去填写"}
      // After a link, the form's screen is not below this one in the stack.
      onAction={() => navigation.dispatch(StackActions.popTo("CalculatorScene", { scene }))}
    />
  )
}

function ResultScreen({ scene }: { readonly scene: CalculatorSceneId }) {
  const form = useCalculatorForm(scene)
  const outcome = calculateFor(scene, form)
  return outcome.ok ? (
    <ResultView form={form} scene={scene} result={outcome.result} />
  ) : (
    <NoResult form={form} scene={scene} />
  )
}

export default function CalculatorResultRouteScreen() {
  const scene = useRouteText("CalculatorResult")("scene") ?? ""
  return isCalculatorScene(scene) ? <ResultScreen scene={scene} /> : <UnknownScene />
}
