import { ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import { useRef, useState } from "react"
import { View } from "react-native"
import { AppText } from "../theme/text/AppText"
import { Button } from "../theme/views/Button"
import { ComposerCommandPopover } from "./commands/ComposerCommandPopover"
import { useComposerCommandMenu } from "./commands/useComposerCommandMenu"
import { ComposerEditor, type ComposerEditorHandle } from "./editor/ComposerEditor"
import { ComposerActionButton } from "./toolbar/ComposerControls"
import { ComposerSendBlockedHint, ComposerShell } from "./toolbar/ComposerShell"

const SAMPLE = "请按 $contract-review 核对 [租赁合同.pdf](材料/租赁合同.pdf) 第七条 "

const AGENT = {
  instanceId: ProviderInstanceId.make("gallery"),
  slashCommands: [{ name: "review", description: "检查改动" }],
  skills: [
    { name: "contract-review", displayName: "合同审查", path: "/skills/contract-review", enabled: true },
    { name: "case-search", displayName: "类案检索", path: "/skills/case-search", enabled: true }
  ]
}

const MODELS = [
  { slug: "deepseek-v4-pro", label: "DeepSeek V4 Pro" },
  { slug: "claude-opus-4-6", label: "Claude Opus 4.6" },
  { slug: "yuan-lawyer", label: "元典律师" }
]

/** A composer that sends nothing, with the text that its owner gets. */
export function ComposerSection() {
  const [text, setText] = useState(SAMPLE)
  const [model, setModel] = useState(0)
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
  return (
    <View className="gap-3">
      {menu.trigger !== null && menu.items.length > 0 && (
        <ComposerCommandPopover
          triggerKind={menu.trigger.kind}
          items={menu.items}
          isLoading={menu.isLoading}
          onSelect={(item) => {
            menu.onSelect(item)
            requestAnimationFrame(() => field.current?.focus())
          }}
        />
      )}
      <ComposerSendBlockedHint hasContent={hasContent} reason="附件还在上传" />
      <ComposerShell
        model={MODELS[model]}
        onPressModel={() => setModel((model + 1) % MODELS.length)}
        onPressPlus={() => setText(`${text}/`)}
        onPressMic={() => undefined}
        projectLabel="张伟诉远景科技有限公司劳动争议"
        onPressProject={() => undefined}
        action={
          <ComposerActionButton
            accessibilityLabel={hasContent ? "发送" : "停止助手"}
            icon={hasContent ? "arrow.up" : "stop.fill"}
            variant={hasContent ? "primary" : "danger"}
            onPress={() => setText("")}
          />
        }
      >
        <ComposerEditor
          ref={field}
          value={text}
          onChangeText={setText}
          selection={menu.selection}
          onSelectionChange={menu.onSelectionChange}
          skills={AGENT.skills}
          accessibilityLabel="样例消息"
          placeholder="继续当前会话…"
          fontSize={17}
          lineHeight={24}
          contentInsetVertical={3}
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
    </View>
  )
}
