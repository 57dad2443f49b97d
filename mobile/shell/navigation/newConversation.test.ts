import { type NavigationAction, StackRouter } from "@react-navigation/native"
import { expect, it, vi } from "vitest"
import { goToNewConversation } from "./newConversation"

// The library's views need a device; its stack does not.
vi.mock("@react-navigation/native", () => import("@react-navigation/routers"))

const NAMES = ["MainTabs", "Home", "Thread", "ThreadFiles", "Cases", "SettingsSheet"]

/** The library's own stack, with a screen inside the top route as the place where the user presses. */
const pressedOn = (open: ReadonlyArray<string>) => {
  const router = StackRouter({})
  const options = { routeNames: NAMES, routeParamList: {}, routeGetIdList: {} }
  let state = router.getRehydratedState(
    { index: open.length - 1, routes: open.map((name, at) => ({ name, key: `${name}-${at}` })) },
    options
  )
  const dispatch = (action: NavigationAction) => {
    if (action.target !== state.key) throw new Error("An inner stack would take it")
    const next = router.getStateForAction(state, action as never, options)
    if (next === null) throw new Error(`The stack refuses ${action.type}`)
    state = router.getRehydratedState(next, options)
  }
  const root = { dispatch, getParent: () => undefined, getState: () => state }
  const inner = { getParent: () => root, getState: () => ({ index: 0, routes: [{ name: "Settings" }] }) }
  goToNewConversation(inner as never)
  return state.routes.map(({ key, name }) => (open.some((each, at) => key === `${each}-${at}`) ? key : name))
}

it.each([
  [["Home"], ["Home-0"]],
  [["MainTabs"], ["MainTabs-0", "Home"]],
  [
    ["MainTabs", "Thread"],
    ["MainTabs-0", "Home"]
  ],
  [
    ["MainTabs", "Thread", "ThreadFiles"],
    ["MainTabs-0", "Home"]
  ],
  [
    ["MainTabs", "Home", "Thread", "SettingsSheet"],
    ["MainTabs-0", "Home-1"]
  ],
  [["Thread"], ["Home"]],
  [["Cases", "Thread"], ["Home"]]
])("from %j a new conversation leaves %j, the same tabs included", (open, left) => {
  expect(pressedOn(open)).toEqual(left)
})
