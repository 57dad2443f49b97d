import { useState } from "react"
import { View } from "react-native"
import { useAppearancePreferences } from "../appearance/appearance"
import { showTopToast } from "../overlays/topToast"
import { AppText } from "../text/AppText"
import { AppTextInput } from "../text/AppTextInput"
import { EmptyCard } from "../views/EmptyCard"
import { EmptyState } from "../views/EmptyState"
import { LinkRow } from "../views/rows/LinkRow"
import { RowGroup } from "../views/rows/RowGroup"
import { SwitchRow } from "../views/rows/SwitchRow"
import { ValueRow } from "../views/rows/ValueRow"
import { AndroidSheetHeader } from "../views/ScreenHeader"
import { ThemedSwitch } from "../views/ThemedSwitch"

const press = () => showTopToast("已按下")

export function ListsSection() {
  const [on, setOn] = useState(true)
  const { materialYouStyleLayoutActive, setMaterialYouStyleLayoutEnabled } = useAppearancePreferences()
  return (
    <View className="gap-6">
      <View className="flex-row items-center gap-3">
        <ThemedSwitch
          accessibilityLabel="Material You 布局"
          value={materialYouStyleLayoutActive}
          onValueChange={setMaterialYouStyleLayoutEnabled}
        />
        <AppText className="text-sm">Material You 布局</AppText>
      </View>
      <View className="gap-3">
        <AndroidSheetHeader
          title="张某某诉北京某某科技有限公司劳动争议"
          subtitle="（2026）京0105民初12345号 · 一审"
          onBack={press}
          actions={[
            { accessibilityLabel: "搜索", icon: "magnifyingglass", onPress: press },
            { accessibilityLabel: "归档", icon: "archivebox", onPress: press, disabled: true }
          ]}
        />
        <AndroidSheetHeader
          title="对话"
          leadingAction={{ accessibilityLabel: "打开侧栏", icon: "line.3.horizontal", onPress: press }}
        />
        <AndroidSheetHeader title="没有前导按钮" />
      </View>
      <RowGroup title="通用">
        <LinkRow icon="paintbrush" label="外观" value="跟随系统" onPress={press} />
        <LinkRow
          icon="desktopcomputer"
          label="电脑"
          description="在手机上继续电脑里的工作"
          value="办公室的工作站（已连接，正在同步）"
          onPress={press}
        />
        <LinkRow icon="internaldrive" label="本地存储" value="128 MB" disabled onPress={press} />
        <LinkRow label="开庭日期" placeholder="选择日期" onPress={press} />
        <SwitchRow label="开庭前一天提醒" value={on} onValueChange={setOn} />
        <ValueRow label="标的额">¥300,000</ValueRow>
      </RowGroup>
      <View className="flex-row items-center gap-4">
        <ThemedSwitch accessibilityLabel="期限提醒" value={on} onValueChange={setOn} />
        <ThemedSwitch accessibilityLabel="反向提醒" value={!on} onValueChange={(next) => setOn(!next)} />
        <ThemedSwitch accessibilityLabel="停用的开关" value disabled />
        <AppText className="text-sm text-foreground-muted">{on ? "提醒已开" : "提醒已关"}</AppText>
      </View>
      <AppTextInput accessibilityLabel="案件名称" placeholder="案件名称" />
      <EmptyState
        title="没有找到结果"
        detail="换一个关键词，或者清除筛选条件。"
        actionLabel="清除筛选"
        onAction={press}
      />
      <EmptyCard
        title="还没有电脑"
        detail="案卷都在你自己的电脑上。添加一台，就能在手机上接着办。"
        actionLabel="添加电脑"
        onAction={press}
      />
    </View>
  )
}
