import { View } from "react-native"
import { AppText } from "../text/AppText"
import { clockLabel } from "../time/clockLabel"

const SIZES = [
  ["text-3xl", "上诉期还剩三天"],
  ["text-2xl", "上诉期还剩三天"],
  ["text-xl", "北京市朝阳区人民法院"],
  ["text-lg", "（2026）京0105民初12345号"],
  ["text-base", "原告主张被告支付经济补偿金人民币 128,600.50 元，并承担本案全部诉讼费用。"],
  ["text-sm", "证据目录共十二份，其中三份尚未核对原件。"],
  ["text-xs", `最近更新：今天 ${clockLabel("14:05")}`],
  ["text-2xs", "电脑“办公室”已连接"],
  ["text-3xs", "草稿已保存"]
] as const

const WEIGHTS = [
  ["font-sans", "常规"],
  ["font-orvel-medium", "中等"],
  ["font-orvel-semibold", "半粗"],
  ["font-orvel-bold", "粗体"],
  ["font-mono", "等宽 0O1lI"]
] as const

export function TypeSection() {
  return (
    <View className="gap-4 rounded-3xl bg-card p-4">
      {SIZES.map(([size, sample]) => (
        <View key={size}>
          <AppText className="text-3xs text-foreground-muted">{size}</AppText>
          <AppText className={size}>{sample}</AppText>
        </View>
      ))}
      <View className="flex-row flex-wrap gap-4">
        {WEIGHTS.map(([font, sample]) => (
          <AppText key={font} className={`text-base ${font}`}>
            {sample}
          </AppText>
        ))}
      </View>
    </View>
  )
}
