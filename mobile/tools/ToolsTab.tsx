import { useNavigation } from "@react-navigation/native"
import { TabPage } from "../frame/TabPage"
import { SettingsRow } from "../theme/views/SettingsRow"
import { SettingsSection } from "../theme/views/SettingsSection"

export default function ToolsTab() {
  const navigation = useNavigation()
  return (
    <TabPage title="工具">
      <SettingsSection card>
        <SettingsRow
          icon="function"
          label="计算器"
          description="诉讼费、期限、利息、赔偿"
          onPress={() => navigation.navigate("Calculator")}
        />
        <SettingsRow
          icon="doc.text.magnifyingglass"
          label="合同审查"
          description="拍照、选文件，电脑逐条审"
          onPress={() => navigation.navigate("ContractReview")}
        />
        <SettingsRow
          icon="photo"
          label="图片处理"
          description="照片、长截图拼成 PDF"
          onPress={() => navigation.navigate("ImageProcessing")}
        />
      </SettingsSection>
    </TabPage>
  )
}
