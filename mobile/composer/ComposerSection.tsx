import { useState } from "react"
import { View } from "react-native"
import { AppText } from "../theme/text/AppText"
import { Button } from "../theme/views/Button"
import { ComposerEditor } from "./editor/ComposerEditor"

const SAMPLE = "请按 $contract-review 核对 [租赁合同.pdf](材料/租赁合同.pdf) 第七条 "

const SKILLS = [{ name: "contract-review", displayName: "合同审查" }]

/** The message field, with the text that its owner gets. */
export function ComposerSection() {
  const [text, setText] = useState(SAMPLE)
  return (
    <View className="gap-3">
      <View className="rounded-[24px] border border-composer-border bg-composer-surface p-3.5">
        <ComposerEditor
          value={text}
          onChangeText={setText}
          skills={SKILLS}
          accessibilityLabel="样例消息"
          placeholder="继续当前会话…"
          fontSize={17}
          lineHeight={24}
          maxHeight={160}
        />
      </View>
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
