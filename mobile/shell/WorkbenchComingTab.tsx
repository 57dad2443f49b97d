import { requestMainTab } from "../frame/mainTabs"
import { TabPage } from "../frame/TabPage"
import { ComingPage } from "../theme/views/ComingPage"

export default function WorkbenchComingTab() {
  return (
    <TabPage title="工作台">
      <ComingPage
        icon="square.grid.2x2"
        title="一天的工作，都在这里"
        text="开庭、期限和待办会排成一页。这个功能会在之后的版本中提供。"
        action={{ label: "查看会话", onPress: () => requestMainTab("chats") }}
      />
    </TabPage>
  )
}
