import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import {
  NavigationContext,
  type NavigationProp,
  type ParamListBase,
  useNavigation
} from "@react-navigation/native"
import { type ComponentProps, type ReactNode, Suspense, useEffect, useEffectEvent } from "react"
import { View } from "react-native"
import {
  setSelectedThread,
  ThreadBesideListContext,
  useSelectedThread
} from "../frame/navigation/selectedThread"
import { BesidePageContext, TwoPaneActionButton, TwoPaneHeader } from "../frame/TwoPane"
import { useShellLayout } from "../frame/useShellLayout"
import { NewConversationScreen } from "../quick-chat/home/NewConversationScreen"
import { BesideListContext, type HeaderAction } from "../theme/navigation/besideList"
import { useRouteText } from "../theme/navigation/useRouteText"
import { threadOfRoute } from "./navigation/duoPaneThread"
import { loadedScreen } from "./loadedScreen"
import { ScreenErrorBoundary } from "./ScreenErrorBoundary"

const Thread = loadedScreen(async () => ({ default: (await import("../thread/ThreadRouteScreen")).Thread }))

/** No line of a new conversation is longer than is read with ease. */
const CHAT_MAX_WIDTH = 620

/** Closes the open conversation, so that a new one can be written in its place. */
const NEW_CONVERSATION: HeaderAction = {
  accessibilityLabel: "新会话",
  icon: "square.and.pencil",
  onPress: () => setSelectedThread(null)
}

type Navigation = ComponentProps<typeof NavigationContext.Provider>["value"]

/** The address names the conversation that stands beside the list, so that it is there again after a reload. */
const useThreadInAddress = (thread: ScopedThreadRef | null) => {
  const navigation = useNavigation<NavigationProp<ReactNavigation.RootParamList, "MainTabs">>()
  const hasRoom = useShellLayout().panes === "two"
  const given = useRouteText("MainTabs")
  const reopen = useEffectEvent(() => {
    const [environmentId, threadId] = [given("environmentId"), given("threadId")]
    if (!hasRoom || thread !== null || environmentId === null || threadId === null) return
    setSelectedThread({
      environmentId: EnvironmentId.make(environmentId),
      threadId: ThreadId.make(threadId)
    })
  })
  useEffect(() => reopen(), [])
  useEffect(() => {
    if (hasRoom) navigation.setParams({ environmentId: thread?.environmentId, threadId: thread?.threadId })
  }, [hasRoom, navigation, thread])
}

/** What is chosen in the list opens beside it, while there is room for both. */
export function ThreadBesideList({ children }: { readonly children: ReactNode }) {
  const navigation = useNavigation<NavigationProp<ParamListBase>>()
  const hasRoom = useShellLayout().panes === "two"
  const thread = useSelectedThread()
  useThreadInAddress(thread)

  // The list opens a conversation as it does everywhere.
  const besideList = {
    ...navigation,
    navigate: (name: string, params?: object) => {
      const chosen = name === "Thread" ? threadOfRoute(params) : null
      if (chosen === null) navigation.navigate(name, params)
      else setSelectedThread(chosen)
    }
  }
  const pane =
    thread === null ? (
      <View className="flex-1 bg-screen">
        <TwoPaneHeader
          title="新会话"
          actions={
            <TwoPaneActionButton
              accessibilityLabel="历史对话"
              icon="clock"
              onPress={() => navigation.navigate("QuickChats")}
            />
          }
        />
        <NewConversationScreen bottomPadding={16} maxWidth={CHAT_MAX_WIDTH} />
      </View>
    ) : (
      <BesideListContext value={NEW_CONVERSATION}>
        <ScreenErrorBoundary key={`${thread.environmentId} ${thread.threadId}`}>
          <Suspense fallback={<View className="flex-1 bg-screen" />}>
            <Thread thread={thread} />
          </Suspense>
        </ScreenErrorBoundary>
      </BesideListContext>
    )
  return (
    <NavigationContext value={(hasRoom ? besideList : navigation) as Navigation}>
      <ThreadBesideListContext value={hasRoom ? thread : null}>
        <BesidePageContext value={hasRoom ? pane : null}>{children}</BesidePageContext>
      </ThreadBesideListContext>
    </NavigationContext>
  )
}
