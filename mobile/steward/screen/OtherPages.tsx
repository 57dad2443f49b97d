import { useState } from "react"
import { View } from "react-native"
import { type StewardDesk, type StewardTab, useDesk } from "../desk/stewardDesk"
import { StewardLibraryTab } from "../library/StewardLibraryTab"
import { StewardTasksTab } from "../tasks/StewardTasksTab"
import { StewardTodayTab } from "../today/StewardTodayTab"

const PAGES = [
  { tab: "today", Page: StewardTodayTab },
  { tab: "tasks", Page: StewardTasksTab },
  { tab: "library", Page: StewardLibraryTab }
] as const

/** The pages beside the conversation. Each is drawn when it is first opened, and stays as it was left. */
export function OtherPages({ desk }: { readonly desk: StewardDesk }) {
  const activeTab = useDesk(desk, "tab")
  const [opened, setOpened] = useState<ReadonlyArray<StewardTab>>([])
  if (!opened.includes(activeTab)) setOpened([...opened, activeTab])
  return PAGES.filter(({ tab }) => opened.includes(tab)).map(({ Page, tab }) => (
    <View key={tab} className="min-h-0 flex-1" style={{ display: tab === activeTab ? "flex" : "none" }}>
      <Page desk={desk} />
    </View>
  ))
}
