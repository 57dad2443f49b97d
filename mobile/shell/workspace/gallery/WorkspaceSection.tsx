import { lazy, Suspense, useEffect, useState } from "react"
import { StyleSheet, useWindowDimensions, View } from "react-native"
import { deriveLayout } from "../../../frame/workspace/paneGeometry"
import { onBack } from "../../../platform/screen/backButton"
import { OverlayPortal } from "../../../theme/overlays/OverlayPortal"
import { showTextInputDialog } from "../../../theme/overlays/textInputDialog"
import { AppText } from "../../../theme/text/AppText"
import { Button } from "../../../theme/views/Button"

const SampleWorkspace = lazy(() => import("./SampleWorkspace"))

function WholeWindow({ kind, onClose }: { readonly kind: "drawer" | "split"; readonly onClose: () => void }) {
  useEffect(
    () =>
      onBack(() => {
        onClose()
        return true
      }),
    [onClose]
  )
  return (
    <View className="bg-screen" style={StyleSheet.absoluteFill}>
      <Suspense>
        <SampleWorkspace kind={kind} />
      </Suspense>
      <Button look="quiet" label="返回" onPress={onClose} className="absolute bottom-6 right-6" />
    </View>
  )
}

export function WorkspaceSection() {
  const [name, setName] = useState("工资流水")
  const [kind, setKind] = useState<"drawer" | "split" | null>(null)
  const canSplit = deriveLayout(useWindowDimensions()).usesSplitView
  return (
    <View className="items-start gap-4">
      <Button
        look="quiet"
        label="输入一行文字"
        onPress={() => showTextInputDialog({ title: "证据名称", value: name, onConfirm: setName })}
      />
      <AppText className="text-sm text-foreground-muted">{name === "" ? "（空）" : name}</AppText>
      <Button look="quiet" label="侧栏" onPress={() => setKind("drawer")} />
      <Button look="quiet" label="并排的面板" disabled={!canSplit} onPress={() => setKind("split")} />
      {!canSplit && <AppText className="text-sm text-foreground-muted">并排的面板需要更大的窗口。</AppText>}
      {kind !== null && (
        <OverlayPortal>
          <WholeWindow kind={kind} onClose={() => setKind(null)} />
        </OverlayPortal>
      )}
    </View>
  )
}
