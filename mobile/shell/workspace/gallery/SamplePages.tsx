import { useNavigation, useRoute } from "@react-navigation/native"
import { View } from "react-native"
import { useAdaptiveWorkspaceLayout } from "../../../frame/workspace/adaptiveWorkspace"
import {
  useAdaptiveWorkspacePaneRole,
  useRegisterWorkspaceInspector
} from "../../../frame/workspace/useWorkspaceInspector"
import { useWorkspaceDrawer } from "../../../frame/workspace/workspaceDrawer"
import { AppText } from "../../../theme/text/AppText"
import { Button } from "../../../theme/views/Button"
import { AndroidScreenHeader } from "../../../theme/views/ScreenHeader"

export const SAMPLE_THREADS = [
  { environmentId: "office", id: "1", title: "李某某诉北京某某科技有限公司劳动争议：加班工资怎么算" },
  { environmentId: "office", id: "2", title: "起草答辩状" },
  { environmentId: "home", id: "3", title: "合同第八条的违约金是否过高" }
]

const TITLES: Readonly<Record<string, string>> = {
  Home: "新对话",
  QuickChats: "对话",
  Computer: "电脑",
  SettingsSheet: "我的",
  ThreadFiles: "案卷文件"
}

const useTitle = () => {
  const { name, params } = useRoute()
  const threadId = (params as { readonly threadId?: string } | undefined)?.threadId
  return TITLES[name] ?? SAMPLE_THREADS.find(({ id }) => id === threadId)?.title ?? "会话"
}

/** Stands for any screen of the app: what it can ask of the workspace around it. */
export function SamplePage() {
  const navigation = useNavigation()
  const { name } = useRoute()
  const { toggle } = useWorkspaceDrawer()
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader
        title={useTitle()}
        leadingAction={{ accessibilityLabel: "打开侧栏", icon: "line.3.horizontal", onPress: toggle }}
      />
      <View className="items-start gap-3 p-4">
        {name === "Thread" && (
          <Button
            look="quiet"
            label="案卷文件"
            onPress={() => navigation.navigate("ThreadFiles", { environmentId: "office", threadId: "1" })}
          />
        )}
      </View>
    </View>
  )
}

const FILES = ["起诉状.docx", "劳动合同.pdf", "2024 年考勤记录.xlsx"]

const SampleFiles = () => (
  <View className="flex-1 gap-3 bg-card p-4">
    <AppText accessibilityRole="header" className="font-orvel-bold text-lg">
      文件
    </AppText>
    {FILES.map((name) => (
      <AppText key={name} className="text-base">
        {name}
      </AppText>
    ))}
  </View>
)

const renderFiles = () => <SampleFiles />

/** A screen that has something to show beside itself. */
export function SampleFilesPage() {
  const navigation = useNavigation()
  const { panes, toggleAuxiliaryPane } = useAdaptiveWorkspaceLayout()
  useAdaptiveWorkspacePaneRole("inspector")
  useRegisterWorkspaceInspector(panes.supportsAuxiliaryPane ? renderFiles : null)
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader title="案卷文件" onBack={() => navigation.goBack()} />
      <View className="items-start gap-3 p-4">
        {panes.supportsAuxiliaryPane ? (
          <Button
            look="quiet"
            label={panes.auxiliaryPaneVisible ? "收起文件" : "展开文件"}
            onPress={toggleAuxiliaryPane}
          />
        ) : (
          <SampleFiles />
        )}
      </View>
    </View>
  )
}
