import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { StackActions, useNavigation } from "@react-navigation/native"
import { dispatchToRoot } from "../../frame/navigation/rootNavigation"
import { useWorkspaceDrawer } from "../../frame/workspace/workspaceDrawer"
import { useDrawerSearch } from "../../thread-list/drawer/drawerSearch"
import { RecentConversations, useDrawerThreads } from "../../thread-list/drawer/RecentConversations"
import { DuoPaneTransitionWorker } from "../DuoPaneTransitionWorker"
import {
  resolveThreadSelectionInstruction,
  shouldEnableWorkspaceDrawerGesture
} from "../navigation/drawerRoutes"
import { workspacePlace } from "../navigation/workspacePlace"
import type { WorkspaceProps } from "./AdaptiveWorkspaceLayout"
import { SidebarButton } from "./SidebarButton"
import { WorkspaceDrawer } from "./WorkspaceDrawer"
import { useDrawerFoot, WorkspaceDrawerContent } from "./WorkspaceDrawerContent"

function Recent({ name, params }: Pick<ReturnType<typeof workspacePlace>, "name" | "params">) {
  const navigation = useNavigation()
  const { close } = useWorkspaceDrawer()
  const shown = { ...params } as Partial<Record<string, string>>
  const selectThread = ({ environmentId, id }: ScopedThreadShell) => {
    close()
    const chosen = resolveThreadSelectionInstruction(name, { environmentId, threadId: id })
    if (chosen.type === "replace")
      dispatchToRoot(navigation, StackActions.replace(chosen.route, chosen.params))
    else navigation.navigate(chosen.route, chosen.params)
  }
  return (
    <RecentConversations
      threads={useDrawerThreads()}
      search={useDrawerSearch("")}
      selected={{ environmentId: shown["environmentId"], id: shown["threadId"] ?? shown["conversationId"] }}
      onSelectThread={selectThread}
      onSelectQuickConversation={(id) => {
        close()
        navigation.navigate("QuickChat", { conversationId: id })
      }}
      bottomInset={useDrawerFoot()}
    />
  )
}

/** The screens with a drawer below them, which lists all places and the latest conversations. */
export default function DrawerWorkspace({ children, ...stack }: WorkspaceProps) {
  const { name, overlayActive, params } = workspacePlace(stack.state)
  return (
    <WorkspaceDrawer
      gestureEnabled={shouldEnableWorkspaceDrawerGesture({
        overlayActive,
        rootStackIndex: stack.state.index
      })}
      panel={
        <WorkspaceDrawerContent routeName={name}>
          <Recent name={name} params={params} />
        </WorkspaceDrawerContent>
      }
    >
      <DuoPaneTransitionWorker {...stack} />
      <SidebarButton routes={stack.state.routes}>{children}</SidebarButton>
    </WorkspaceDrawer>
  )
}
