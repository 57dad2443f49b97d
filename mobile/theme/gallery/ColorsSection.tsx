import { View } from "react-native"
import { useUniwindTheme } from "../appearance/appearance"
import { AppText } from "../text/AppText"

/** Text where screens put it, so that a colour that cannot be read is seen at once. */
const PAIRS = [
  ["bg-screen", "text-foreground", "屏幕上的正文"],
  ["bg-screen", "text-foreground-secondary", "屏幕上的次要文字"],
  ["bg-screen", "text-foreground-muted", "屏幕上的弱化文字"],
  ["bg-card", "text-foreground-muted", "卡片上的弱化文字"],
  ["bg-card", "text-foreground-tertiary", "卡片上的辅助标签"],
  ["bg-input", "text-placeholder", "输入框占位文字"],
  ["bg-primary", "text-primary-foreground", "主要按钮"],
  ["bg-secondary", "text-secondary-foreground", "次要按钮"],
  ["bg-send", "text-send-foreground", "发送"],
  ["bg-send-disabled", "text-send-foreground", "暂不能发送"],
  ["bg-warning", "text-warning-foreground", "上诉期将于三日后届满"],
  ["bg-danger", "text-danger-foreground", "删除后无法恢复"],
  ["bg-user-bubble", "text-user-bubble-foreground", "请核对举证期限"],
  ["bg-user-bubble", "text-user-bubble-foreground-muted", "用户消息中的弱化文字"],
  ["bg-user-bubble", "text-user-bubble-skill-foreground", "合同审查"],
  ["bg-inline-skill-background", "text-inline-skill-foreground", "合同审查"],
  ["bg-screen", "text-md-link", "链接"],
  ["bg-md-code-bg", "text-md-code-text", "代码块"],
  ["bg-screen", "text-md-inline-code", "行内代码"],
  ["bg-adaptive-rose-500-a12-a16", "text-adaptive-rose-600-400", "已失败"],
  ["bg-adaptive-amber-500-a12-a16", "text-adaptive-amber-700-300", "需留意"],
  ["bg-adaptive-emerald-500-a12-a16", "text-adaptive-emerald-700-400", "已完成"],
  ["bg-adaptive-blue-500-a20-blue-400-a15", "text-adaptive-blue-600-400", "进行中"]
] as const

export function ColorsSection() {
  const colors = useUniwindTheme()
  return (
    <View className="gap-6">
      <View className="flex-row flex-wrap gap-2">
        {PAIRS.map(([background, text, sample]) => (
          <View
            key={`${background} ${text}`}
            className={`rounded-xl border border-border px-3 py-2 ${background}`}
          >
            <AppText className={`text-base ${text}`}>{sample}</AppText>
          </View>
        ))}
      </View>
      <View className="flex-row flex-wrap gap-2">
        {Object.entries(colors).map(([name, color]) => (
          <View key={name} className="w-36 gap-1">
            <View className="h-10 rounded-lg border border-border" style={{ backgroundColor: color }} />
            <AppText className="text-3xs text-foreground-muted">{name.replace("--color-", "")}</AppText>
          </View>
        ))}
      </View>
    </View>
  )
}
