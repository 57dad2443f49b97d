import type { NavigationAction, ParamListBase, Router, StackNavigationState } from "@react-navigation/native"
import { comesTooLate } from "./seenScreen"

// The main tabs show something else without a new screen: another tab, or another case beside the list. Each of these is a
// step of its own, to which going back leads before it leaves the screen. In a browser each step also gets an entry in the
// history, because the library counts the steps in `history`.

interface Step {
  /** The key of the screen. */
  readonly key: string
  readonly params?: object | undefined
}

type State = StackNavigationState<ParamListBase>

/** What a screen with these parameters shows, as a text: where it is the same, there is nothing to go back to. */
type Shows = (params: object | undefined) => string

/** The steps that have led to the open screen. The last one is what it shows now. */
const stepsOf = (state: State): ReadonlyArray<Step> => (state.history ?? []) as ReadonlyArray<Step>

/** Rules for a stack in which the named screens remember their steps. All other screens have one step each. */
export const rememberSteps =
  (screens: Readonly<Record<string, Shows>>) =>
  <Action extends NavigationAction>(original: Router<State, Action>): Partial<Router<State, Action>> => {
    /** Keeps only the latest of equal steps: after A, B and A, going back leads to B, and then leaves the screen. */
    const withSteps = (state: State, earlier: ReadonlyArray<Step>): State => ({
      ...state,
      history: state.routes.flatMap(({ key, name, params }) => {
        const shows = screens[name]
        const steps = [...earlier.filter((step) => step.key === key), { key, params }]
        return shows === undefined
          ? steps.slice(-1)
          : steps.filter(
              (step, at) => !steps.slice(at + 1).some((later) => shows(later.params) === shows(step.params))
            )
      })
    })
    return {
      getInitialState: (options) => withSteps(original.getInitialState(options), []),
      getRehydratedState: (partial, options) => {
        const state = original.getRehydratedState(partial, options)
        return state === partial ? state : withSteps(state, [])
      },
      // A covered screen goes to its next page below the one that covers it.
      getStateForRouteFocus: (state) => state,
      getStateForAction: (state, action, options) => {
        if (comesTooLate(state, action)) return state
        const steps = stepsOf(state)
        const top = state.routes[state.index]
        const before = steps.at(-2)
        const isFromTop = action.source === undefined || action.source === top?.key
        if (action.type === "GO_BACK" && isFromTop && top !== undefined && before?.key === top.key) {
          const routes = state.routes.with(state.index, { ...top, params: before.params })
          return withSteps({ ...state, routes }, steps.slice(0, -2))
        }
        const next = original.getStateForAction(state, action, options)
        if (next === null || next === state || next.stale !== false) return next
        const given = next as State
        if (action.type === "RESET") return withSteps(given, stepsOf(given))
        // Only `navigate` adds a step. After `setParams`, going back does not lead to the old parameters.
        const left =
          action.type === "NAVIGATE" ? steps : steps.filter(({ key }, at) => steps[at + 1]?.key === key)
        return withSteps(given, left)
      }
    }
  }
