import { useProjects } from "../connection/environmentProjects"
import { useThreadShells } from "../connection/environmentThreadShells"
import { useWhileFocused } from "../theme/navigation/useWhileFocused"
import { ConversationsTab } from "../thread-list/ConversationsTab"
import { ThreadBesideList } from "./ThreadBesideList"

export default function ChatsTab() {
  return (
    <ThreadBesideList>
      <ConversationsTab
        threads={useWhileFocused(useThreadShells())}
        projects={useWhileFocused(useProjects())}
      />
    </ThreadBesideList>
  )
}
