import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { computerPreferences } from "../../connection/computers/computerPreferences"
import { goToNewConversation } from "../../frame/navigation/newConversation"
import type { Navigation } from "../../frame/navigation/rootNavigation"
import { beginNewTask } from "../../new-task/flow/newTaskFlow"
import { choose } from "../../persistence/preferencesState"
import { setHomePrefill } from "../../quick-chat/home/homePrefill"

/** Begins a conversation in the document's own case, with the document already named. */
export const askAboutDocument = (project: ScopedProject, title: string, navigation: Navigation): void => {
  const { environmentId, id: projectId } = project
  beginNewTask(project)
  setHomePrefill(`关于《${title}》，`)
  choose(computerPreferences, { homeConversationTarget: { kind: "computer", environmentId, projectId } })
  goToNewConversation(navigation)
}
