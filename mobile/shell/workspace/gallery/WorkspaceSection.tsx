import { useState } from "react"
import { View } from "react-native"
import { links } from "../../../platform/exchange/links"
import { showTextInputDialog } from "../../../theme/overlays/textInputDialog"
import { AppText } from "../../../theme/text/AppText"
import { Button } from "../../../theme/views/Button"

const WORKSPACES = [
  { kind: "split", title: "并排的面板" },
  { kind: "drawer", title: "侧栏" }
] as const

/** The workspaces lie around the whole app, with the user's own conversations and files. */
export function WorkspaceSection() {
  const [name, setName] = useState("工资流水")
  return (
    <View className="items-start gap-4">
      <Button
        look="quiet"
        label="输入一行文字"
        onPress={() => showTextInputDialog({ title: "证据名称", value: name, onConfirm: setName })}
      />
      <AppText className="text-sm text-foreground-muted">{name === "" ? "（空）" : name}</AppText>
      {WORKSPACES.map(({ kind, title }) => (
        <AppText
          key={kind}
          accessibilityRole="link"
          {...{ href: `${links.home()}?workspace=${kind}` }}
          className="min-h-11 rounded-full bg-subtle px-5 py-2.5 font-orvel-bold text-base"
        >
          {title}
        </AppText>
      ))}
      <AppText className="text-sm text-foreground-muted">
        这里显示的是你自己的会话和案卷，要先登录并连上电脑。
      </AppText>
    </View>
  )
}
