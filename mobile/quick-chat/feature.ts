import type { Feature } from "../theme/navigation/feature"

export const quickChat: Feature<{
  QuickChats: undefined
  QuickChat: { readonly conversationId: string; readonly fromList?: boolean }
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
