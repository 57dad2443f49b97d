import {
  createStaticNavigation,
  getPathFromState,
  type NavigationState,
  type PartialState
} from "@react-navigation/native"
import { linkParameters } from "./routes"
import { RootStack } from "./RootStack"

const Navigation = createStaticNavigation(RootStack)

type State = NavigationState | PartialState<NavigationState>

/** A first question or a whole record that one screen hands to the next has no place in an address. */
const withLinkParametersOnly = (state: State): State =>
  ({
    ...state,
    routes: state.routes.map((route) => ({
      ...route,
      params: linkParameters(route.name, route.params),
      ...(route.state && { state: withLinkParametersOnly(route.state) })
    }))
  }) as State

export const linkPrefixes = ["veskora://", "veskora-dev://", "veskora-preview://"]

export function RootNavigation() {
  return (
    <Navigation
      linking={{
        prefixes: linkPrefixes,
        getPathFromState: (state, options) => getPathFromState(withLinkParametersOnly(state), options)
      }}
    />
  )
}
