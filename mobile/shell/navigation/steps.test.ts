import {
  CommonActions,
  type NavigationAction,
  type ParamListBase,
  type Router,
  StackActions,
  type StackNavigationState,
  StackRouter
} from "@react-navigation/routers"
import { expect, it } from "vitest"
import { shownByTabs, withoutBeside } from "./besideTabs"
import { rememberSteps } from "./steps"

type State = StackNavigationState<ParamListBase>

const original = StackRouter({}) as Router<State, NavigationAction>
const router = { ...original, ...rememberSteps({ MainTabs: shownByTabs })(original) }
const options = { routeNames: ["MainTabs", "Thread"], routeParamList: {}, routeGetIdList: {} }

type Action = NavigationAction | CommonActions.Action

const after = (state: State, action: Action): State | null => {
  const next = router.getStateForAction(state, action as NavigationAction, options)
  return next && router.getRehydratedState(next, options)
}

const to = (params: object) => CommonActions.navigate("MainTabs", params, { merge: true })
const tab = (name: string) => to({ tab: name })
const thread = (threadId: string) => to({ environmentId: "office", threadId })
const inPlace = CommonActions.setParams

/** What is shown now, and after each step back until the app would be left. */
const wayBack = (state: State | null): ReadonlyArray<string> => {
  if (state === null) return []
  const { name, params = {} } = state.routes[state.index]!
  const { tab: open, threadId } = params as { tab?: string; threadId?: string }
  const isBeside = threadId !== undefined && (name === "Thread" || open === "chats")
  const shown = name === "Thread" ? `over it ${threadId}` : `${open}${isBeside ? ` ${threadId}` : ""}`
  return [shown, ...wayBack(after(state, CommonActions.goBack()))]
}

const opened = (...actions: ReadonlyArray<Action>): State =>
  [tab("workbench"), ...actions].reduce<State>(
    (state, action) => after(state, action)!,
    router.getInitialState(options)
  )

it.each([
  [
    "each tab once, however often it was open",
    [tab("cases"), tab("chats"), tab("cases")],
    ["cases", "chats"]
  ],
  [
    "each conversation beside the list",
    [tab("chats"), thread("a"), thread("b")],
    ["chats b", "chats a", "chats"]
  ],
  [
    "the screens over the tabs first",
    [tab("chats"), thread("a"), StackActions.push("Thread", { threadId: "b" })],
    ["over it b", "chats a", "chats"]
  ],
  [
    "nothing that was only filled in, or has gone",
    [tab("chats"), thread("a"), inPlace({ threadId: "b" })],
    ["chats b", "chats"]
  ]
])("the way back leads through %s", (_, actions, expected) => {
  expect(wayBack(opened(...actions))).toEqual([...expected, "workbench"])
})

it("in a narrow window the way back leads to no conversation that stood beside the list", () => {
  const wide = opened(tab("chats"), thread("a"), tab("cases"), tab("chats"), thread("b"))
  expect(wayBack(after(wide, { type: "RESET", payload: withoutBeside(wide) }))).toEqual([
    "chats",
    "cases",
    "workbench"
  ])
  // A link has opened the tabs once more. Those below still open their conversation as a screen of its own.
  const twice = opened(
    tab("chats"),
    thread("a"),
    StackActions.push("MainTabs", { tab: "chats" }),
    thread("b")
  )
  expect(wayBack(after(twice, { type: "RESET", payload: withoutBeside(twice) }))).toEqual([
    "chats",
    "chats a",
    "chats",
    "workbench"
  ])
})

it("what a screen opens or closes once it is covered or gone leaves the screen that is seen as it is", () => {
  const [first, second] = ["a", "b"].map((threadId) => StackActions.push("Thread", { threadId }))
  const below = opened(first!)
  const seen = after(below, second!)!
  const [tabs, covered, top] = seen.routes.map(({ key }) => key)
  const by = (source: string | undefined, action: Action) => ({ ...action, source }) as Action
  const toTabs = StackActions.popTo("MainTabs")
  for (const action of [CommonActions.goBack(), CommonActions.navigate("Thread"), toTabs, first!]) {
    expect(after(seen, by(covered, action))).toBe(seen)
    expect(after(below, by(top, action))).toBe(below)
    expect(after(seen, by(top, action))).not.toBe(seen)
  }
  expect(after(seen, by(tabs, inPlace({ tab: "cases" })))?.routes[0]?.params).toEqual({ tab: "cases" })

  // The settings and a new task are stacks of their own, in which the press was made.
  const inside = { routes: [{ key: "NewTask-1", name: "NewTask" }] }
  const withInside = (at: number) => ({
    ...seen,
    routes: seen.routes.map((route, index) => (index === at ? { ...route, state: inside } : route))
  })
  const back = by("NewTask-1", toTabs)
  expect(after(withInside(2), back)?.index).toBe(0)
  expect(after(withInside(1), back)?.index).toBe(2)
  expect(router.getStateForRouteFocus(seen, covered!)).toBe(seen)
})

it("a browser counts the steps, and finds them again when it goes forward", () => {
  const here = opened(tab("chats"), thread("a"))
  expect(here.history).toHaveLength(3)
  const back = after(here, CommonActions.goBack())!
  expect(back.history).toHaveLength(2)
  expect(wayBack(after(back, { type: "RESET", payload: here }))).toEqual(["chats a", "chats", "workbench"])
})
