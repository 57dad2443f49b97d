import { useIsTabLookedAt } from "../frame/mainTabChrome"
import { TabPage } from "../frame/TabPage"
import { CaseList } from "./CaseList"

export default function CasesTab() {
  return (
    <TabPage title="案件">
      <CaseList isLookedAt={useIsTabLookedAt()} />
    </TabPage>
  )
}
