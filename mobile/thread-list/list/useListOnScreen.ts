import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { useIsFocused, useNavigation } from "@react-navigation/native"
import { useEffect } from "react"
import { showLeavingThreads } from "../changes/leavingThreads"
import type { PendingNewTask } from "../tasks/pendingNewTasks"
import { pendingTaskParameters } from "../tasks/pendingTaskActions"

/** For a list that fills a screen: what its rows open. While the screen is focused, rows leave with an animation. */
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
