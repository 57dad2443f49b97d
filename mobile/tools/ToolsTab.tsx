import { useIsFocused } from "@react-navigation/native"
import { View } from "react-native"
import { TabPage } from "../frame/TabPage"
import { useShellLayout } from "../frame/useShellLayout"
import { RecentToolsSection } from "./tab/RecentToolsSection"
import { RevenueSection } from "./tab/RevenueSection"
import { SyncSection } from "./tab/SyncSection"
import { ToolGrid } from "./tab/ToolGrid"

export default function ToolsTab() {
  const isSeen = useIsFocused()
  const hasColumns = useShellLayout().panes === "two"
  return (
    <TabPage title="工具" isWide={hasColumns}>
      <View className={hasColumns ? "flex-row gap-9" : "gap-7"}>
        <View style={hasColumns && { flex: 1.15 }}>
          <ToolGrid />
        </View>
        <View className="gap-7" style={hasColumns && { flex: 1 }}>
          <RecentToolsSection isSeen={isSeen} />
          <RevenueSection isSeen={isSeen} />
          <SyncSection />
        </View>
      </View>
    </TabPage>
  )
}
