import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { View } from "react-native"
import { beginConversation } from "../composer/beginQuestion"
import { ComputerChip } from "../connection/computers/ComputerChip"
import { useTabEnvironments } from "../connection/computers/tabEnvironments"
import { environmentProjects } from "../connection/environmentProjects"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { useGoBack } from "../theme/navigation/useGoBack"
import { useWhileSeen } from "../theme/navigation/useWhileSeen"
import { ControlPill } from "../theme/views/ControlPill"
import { PAGE_WIDTH } from "../theme/views/Screen"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"
import { SectionLabel } from "../theme/views/SectionLabel"
import { useKeyboardHeight } from "../theme/views/useKeyboardHeight"
import { FreshnessLine } from "./FreshnessLine"
import { HomeEmptyState } from "./HomeEmptyState"
import { ConversationList } from "./list/ConversationList"
import { SearchBar } from "./list/SearchBar"
import { HomeStatusFilter } from "./list/StatusFilterMenu"
import { useHomeListOptions } from "./list/threadListPreferences"
import { useListOnScreen } from "./list/useListOnScreen"

/** The search stands over the foot of the list, the button for a new conversation above it. */
const FOOT_HEIGHT = 48 + 12 + 44

function Computers() {
  const navigation = useNavigation()
  const { environments } = useTabEnvironments()
  return (
    <View className="gap-2 px-4 pb-2 pt-2">
      <SectionLabel title="电脑" />
      <View className="flex-row flex-wrap gap-2">
        {environments.map((computer) => (
          <ComputerChip
            key={computer.environmentId}
            action="打开电脑"
            computer={computer}
            onPress={() => navigation.navigate("Connections")}
          />
        ))}
        <ComputerChip onPress={() => navigation.navigate("ConnectionsNew", { mode: "scan_qr" })} />
      </View>
      <SectionLabel className="pt-3" title="会话" />
    </View>
  )
}

/** Every conversation of every computer, as a page of its own. */
export default function ThreadsRouteScreen() {
  const navigation = useNavigation()
  const goBack = useGoBack("chats")
  const { bottom } = useSafeAreaInsets()
  const threads = useWhileSeen(environmentThreadShells.threadShellsAtom)
  const projects = useWhileSeen(environmentProjects.projectsAtom)
  const { statusFilter } = useHomeListOptions()
  const rows = useListOnScreen()
  const [searchQuery, setSearchQuery] = useState("")
  const keyboardHeight = useKeyboardHeight()
  const footBottom = keyboardHeight > 0 ? keyboardHeight + 10 : Math.max(bottom, 10)
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader
        title="会话"
        onBack={goBack}
        trailing={<HomeStatusFilter threads={threads} isInHeader />}
      />
      <View className={`${PAGE_WIDTH} flex-1`}>
        <FreshnessLine />
        <ConversationList
          {...rows}
          threads={threads}
          projects={projects}
          searchQuery={searchQuery}
          statusFilter={statusFilter}
          // Hidden during a search, so that the results fit on a small phone.
          header={searchQuery === "" ? <Computers /> : undefined}
          emptyState={<HomeEmptyState projectCount={projects.length} />}
          bottomInset={footBottom + FOOT_HEIGHT + 24}
        />
        {/* No half row shows below the search. */}
        <View
          pointerEvents="none"
          className="absolute inset-x-0 bottom-0 bg-screen"
          style={{ height: footBottom + 24 }}
        />
        <View
          pointerEvents="box-none"
          className="absolute inset-x-4 items-end gap-3"
          style={{ bottom: footBottom }}
        >
          <ControlPill
            variant="primary"
            icon="plus"
            label="新会话"
            onPress={() => beginConversation(navigation)}
          />
          <View className="flex-row self-stretch">
            <SearchBar value={searchQuery} onChange={setSearchQuery} />
          </View>
        </View>
      </View>
    </View>
  )
}
