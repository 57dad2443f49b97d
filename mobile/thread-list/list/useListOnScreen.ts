import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { useIsFocused, useNavigation } from "@react-navigation/native"
import { useEffect } from "react"
import { showLeavingThreads } from "../actions/leavingThreads"
import type { PendingNewTask } from "../tasks/pendingNewTasks"
import { pendingTaskParameters } from "../tasks/pendingTaskActions"

/** Where the rows of a list lead that stands on a screen; while that is looked at, rows leave before it. */
export const useListOnScreen = () => {
  const navigation = useNavigation()
  const isFocused = useIsFocused()
  useEffect(() => (isFocused ? showLeavingThreads() : undefined), [isFocused])
  return {
    onSelectThread: ({ environmentId, id }: ScopedThreadShell) =>
      navigation.navigate("Thread", { environmentId, threadId: id, from: "list" }),
    onSelectPendingTask: (task: PendingNewTask) =>
      navigation.navigate("NewTaskSheet", { screen: "NewTaskDraft", params: pendingTaskParameters(task) })
  }
}
