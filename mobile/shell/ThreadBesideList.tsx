import { useAtomValue } from "@effect/atom-react/Hooks"
import { threadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import {
  NavigationContext,
  type NavigationProp,
  type ParamListBase,
  useNavigation
} from "@react-navigation/native"
import {
  type ComponentProps,
  type ReactNode,
  Suspense,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState
} from "react"
import { View } from "react-native"
import { threadChangesAtom } from "../connection/threadChanges"
import { ThreadBesideListContext } from "../frame/navigation/selectedThread"
import { TwoPaneActionButton } from "../frame/PaneTitleBar"
import { BesidePageContext, TwoPaneHeader } from "../frame/TwoPane"
import { useShellLayout } from "../frame/useShellLayout"
import { NewConversationInTab } from "../new-task/home/NewConversationInTab"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { BesideListContext } from "../theme/navigation/besideList"
import type { ShownFirst } from "../theme/navigation/shownFirst"
import { useRouteText } from "../theme/navigation/useRouteText"
import { loadedScreen } from "./loadedScreen"
import { threadOfRoute } from "./navigation/duoPaneThread"
import { OpeningScreen } from "./OpeningScreen"
import { ScreenErrorBoundary } from "./ScreenErrorBoundary"

interface Opened {
  readonly thread: ScopedThreadRef
  readonly shownFirst: ShownFirst | undefined
}

const Thread = loadedScreen<Opened>(
  async () => ({ default: (await import("../thread/ThreadRouteScreen")).Thread }),
  {
    draw: ({ shownFirst }) => <OpeningScreen shownFirst={shownFirst} />,
    comesFirst: ({ shownFirst }) => shownFirst !== undefined
  }
)

/** The greatest width of a new conversation, so that its lines are easy to read. */
const CHAT_MAX_WIDTH = 620

type Navigation = ComponentProps<typeof NavigationContext.Provider>["value"]

const NOTHING = { environmentId: undefined, threadId: undefined }

/** The conversation beside the list stands in the address, so that it is there again after a reload. */
const useThreadBeside = () => {
  const navigation = useNavigation<NavigationProp<ReactNavigation.RootParamList, "MainTabs">>()
  const given = useRouteText("MainTabs")
  const [environmentId, threadId] = [given("environmentId"), given("threadId")]
  const shown = `${environmentId} ${threadId}`
  const shownNow = useRef(shown)
  useLayoutEffect(() => {
    shownNow.current = shown
  })
  return {
    // The same object for the same conversation, because the list scrolls to it when the object changes.
    thread: useMemo(() => threadOfRoute({ environmentId, threadId }), [environmentId, threadId]),
    open: (thread: ScopedThreadRef | typeof NOTHING) =>
      navigation.navigate("MainTabs", thread, { merge: true }),
    leave: () => {
      // Deleting a conversation takes its time, and the user may have opened another one meanwhile.
      if (shownNow.current === shown) navigation.setParams(NOTHING)
    }
  }
}

/** What is chosen in the list opens beside it, while there is room for both. */
export function ThreadBesideList({ children }: { readonly children: ReactNode }) {
  const navigation = useNavigation<NavigationProp<ParamListBase>>()
  const hasRoom = useShellLayout().panes === "two"
  const { bottom } = useSafeAreaInsets()
  const { leave, open, thread } = useThreadBeside()
  const [shownFirst, setShownFirst] = useState<ShownFirst>()
  const isDeletedInList = useAtomValue(
    threadChangesAtom,
    (changes) =>
      thread !== null &&
      changes.some((change) => change.does === "delete" && threadKey(change) === threadKey(thread))
  )
  const leaveDeleted = useEffectEvent(leave)
  useEffect(() => {
    if (isDeletedInList) leaveDeleted()
  }, [isDeletedInList])

  // The list navigates as it does everywhere. Here, a conversation opens beside it and not over it.
  const besideList = {
    ...navigation,
    navigate: (name: string, params?: { readonly shownFirst?: ShownFirst }) => {
      const chosen = name === "Thread" ? threadOfRoute(params) : null
      if (chosen === null) return navigation.navigate(name, params)
      setShownFirst(params?.shownFirst)
      open(chosen)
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
        <NewConversationInTab bottomPadding={bottom + 12} maxWidth={CHAT_MAX_WIDTH} />
      </View>
    ) : (
      <BesideListContext
        value={{
          begin: {
            accessibilityLabel: "新会话",
            icon: "square.and.pencil",
            onPress: () => open(NOTHING)
          },
          leave
        }}
      >
        <ScreenErrorBoundary key={`${thread.environmentId} ${thread.threadId}`}>
          <Suspense fallback={<View className="flex-1 bg-screen" />}>
            <Thread thread={thread} shownFirst={shownFirst} />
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
