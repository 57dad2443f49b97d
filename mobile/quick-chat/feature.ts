import type { Feature } from "../theme/navigation/feature"

export const quickChat: Feature<{
  Home: { readonly selectEnvironmentId?: string } | undefined
  QuickChats: undefined
  QuickChat: { readonly conversationId: string; readonly fromList?: boolean }
}> = {
  routes: {
    Home: { path: "chat", query: ["selectEnvironmentId"], screen: () => import("./home/HomeRouteScreen") },
    QuickChats: { path: "quick", screen: () => import("./conversations/QuickChatsRouteScreen") },
    QuickChat: {
      path: "quick/:conversationId",
      query: ["fromList"],
      screen: () => import("./conversation/QuickChatRouteScreen")
    }
  }
}
