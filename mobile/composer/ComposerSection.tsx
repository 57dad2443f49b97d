import { ProviderDriverKind, ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import type { ServerProvider } from "@quarnix/contracts/server/providerStatus"
import { useRef, useState } from "react"
import { View } from "react-native"
import { modelTexts } from "../models/modelPickerCatalog"
import { ModelPickerSheet } from "../models/ModelPickerSheet"
import { buildModelOptions, groupByProvider, type ModelOption } from "../models/modelSelection"
import { showTopToast } from "../theme/overlays/topToast"
import { AppText } from "../theme/text/AppText"
import { Button } from "../theme/views/Button"
import type { ComposerCommandItem } from "./commands/commandItems"
import { ComposerCommandPopover } from "./commands/ComposerCommandPopover"
import { useComposerCommandMenu } from "./commands/useComposerCommandMenu"
import { useMenuKeys } from "./commands/useMenuKeys"
import type { ComposerEditorHandle } from "./editor/ComposerEditor"
import { ComposerField } from "./editor/ComposerField"
import { ComposerPlusSheet } from "./sheets/ComposerPlusSheet"
import { ComposerActionButton, ComposerCaseLine } from "./toolbar/ComposerControls"
import { ComposerSendBlockedHint, ComposerShell } from "./toolbar/ComposerShell"

const SAMPLE = "请按 $contract-review 核对 [租赁合同.pdf](材料/租赁合同.pdf) 第七条 "

const agent = (id: string, displayName: string, models: ReadonlyArray<string>): ServerProvider => ({
  instanceId: ProviderInstanceId.make(id),
  driver: ProviderDriverKind.make(id),
  displayName,
  enabled: true,
  installed: true,
  version: null,
  status: "ready",
  auth: { status: "authenticated" },
  checkedAt: "",
  models: models.map((slug) => ({ slug, name: slug, isCustom: false, capabilities: null })),
  slashCommands: [{ name: "review", description: "检查改动" }],
  skills: [
    { name: "contract-review", displayName: "合同审查", path: "/skills/contract-review", enabled: true },
    { name: "case-search", displayName: "类案检索", path: "/skills/case-search", enabled: true }
  ]
})

const AGENT = agent("veskora", "梧岚", ["deepseek-v4-pro", "claude-opus-4-6", "kimi-k3", "元典律师"])
const OTHERS = agent("gateway", "自建网关", ["qwen3-235b-a22b", "glm-4.5", "llama-3-1-70b", "o3"])

const MODELS = buildModelOptions({ providers: [AGENT, OTHERS], settings: { providerInstances: {} } }, null)

const TAKES_FILES = {
  veskoraAttachmentTransfer: {
    version: 1,
    chunkBytes: 1024,
    maxUploadBytes: 1024,
    maxAttachmentsPerMessage: 8,
    acceptedExtensions: []
  }
} as const

/** A composer that sends nothing, with the text that its owner gets. */
export function ComposerSection() {
  const [text, setText] = useState(SAMPLE)
  const [model, setModel] = useState<ModelOption>(MODELS[0]!)
  const [sheet, setSheet] = useState<"plus" | "model" | null>(null)
  const field = useRef<ComposerEditorHandle>(null)
  const menu = useComposerCommandMenu({
    draftMessage: text,
    ownerKey: "gallery",
    environmentId: null,
    projectCwd: null,
    selectedProviderStatus: AGENT,
    hasCompactableConversation: true,
    onChangeDraftMessage: setText
  })
  const hasContent = text.trim() !== ""
  const focusSoon = () => requestAnimationFrame(() => field.current?.focus())
  const choose = (item: ComposerCommandItem) => {
    menu.onSelect(item)
    field.current?.focus()
  }
  const { markedId, onMenuKey } = useMenuKeys(menu.items, choose)
  return (
    <View className="gap-3">
      {menu.trigger !== null && menu.items.length > 0 && (
        <ComposerCommandPopover
          triggerKind={menu.trigger.kind}
          items={menu.items}
          isLoading={menu.isLoading}
          markedId={markedId}
          onSelect={choose}
        />
      )}
      <ComposerSendBlockedHint hasContent={hasContent} reason="附件还在上传" />
      <ComposerShell
        model={{ slug: model.selection.model, label: modelTexts(model).label }}
        onPressModel={() => setSheet("model")}
        onPressPlus={() => setSheet("plus")}
        onPressMic={() => undefined}
        caseLine={<ComposerCaseLine label="张伟诉远景科技有限公司劳动争议" onPress={() => undefined} />}
        action={
          <ComposerActionButton
            accessibilityLabel={hasContent ? "发送" : "停止助手"}
            icon={hasContent ? "arrow.up" : "stop.fill"}
            variant={hasContent ? "primary" : "danger"}
            onPress={() => setText("")}
          />
        }
      >
        <ComposerField
          ref={field}
          value={text}
          onChangeText={setText}
          selection={menu.selection}
          onSelectionChange={menu.onSelectionChange}
          onMenuKey={onMenuKey}
          skills={AGENT.skills}
          accessibilityLabel="样例消息"
          placeholder="继续当前会话…"
          minHeight={30}
          maxHeight={160}
        />
      </ComposerShell>
      <AppText selectable className="font-mono text-xs text-foreground-secondary">
        {text}
      </AppText>
      <View className="flex-row gap-3">
        <Button label="清空" onPress={() => setText("")} />
        <Button label="样例" onPress={() => setText(SAMPLE)} />
      </View>
      <ComposerPlusSheet
        visible={sheet === "plus"}
        context={{ kind: "home", hasMultipleEnvironments: true }}
        capabilities={TAKES_FILES}
        projectLabel="张伟诉远景科技有限公司劳动争议"
        environmentLabel="办公室电脑"
        onClose={(how) => {
          setSheet(null)
          if (how?.refocus === true) focusSoon()
        }}
        onPickFiles={() => showTopToast("选择文件")}
        onInsertCommands={() => setText(`${text}/`)}
      />
      <ModelPickerSheet
        environmentId={null}
        visible={sheet === "model"}
        selectedModel={model.selection}
        providerGroups={groupByProvider(MODELS)}
        onSelectModel={setModel}
        onClose={() => setSheet(null)}
      />
    </View>
  )
}
