import { createContext, use } from "react"
import type { SharedValue } from "react-native-reanimated"

/**
 * The width in which the screen in the middle is seen, also while the panes beside it move. Null where nothing stands beside it.
 */
export const WorkspaceContentWidthContext = createContext<SharedValue<number> | null>(null)

export const useWorkspaceContentWidth = (): SharedValue<number> | null => use(WorkspaceContentWidthContext)
