import type { Feature } from "../theme/navigation/feature"
import type { ShownFirst } from "../theme/navigation/shownFirst"

export const quickChat: Feature<{
  QuickChats: undefined
  QuickChat: {
    readonly conversationId: string
    readonly fromList?: boolean
    readonly shownFirst?: ShownFirst
  }
}> = {
  routes: {
    QuickChats: { path: "quick", screen: () => import("./conversations/QuickChatsRouteScreen") },
    QuickChat: {
      path: "quick/:conversationId",
      query: ["fromList"],
      screen: () => import("./conversation/QuickChatRouteScreen")
    }
  },
  workers: [() => import("./sync/QuickChatStoreBootstrap")]
}
