import {
  createNavigationContainerRef,
  createStaticNavigation,
  getPathFromState,
  getStateFromPath,
  type ParamListBase,
  type NavigationState,
  type PartialState,
  StackActions
} from "@react-navigation/native"
import { useEffect } from "react"
import { takePendingUrl } from "../account/pendingUrl"
import { CaseStewardContext, type CaseStewardProps } from "../frame/caseSteward"
import { INITIAL_MAIN_TAB } from "../frame/mainTabs"
import { links } from "../platform/exchange/links"
import { noteInAlerts } from "../platform/screen/alerts"
import { closeBeforeLeaving, goBackInBrowser, leaveOnBack } from "../platform/screen/backButton"
import { useEndOfFirstPicture } from "../start/useFirstPicture"
import { CaseStewardCircle } from "../steward/face/CaseStewardCircle"
import { pageTitle } from "../theme/navigation/usePageTitle"
import { followLinkFrom } from "./navigation/linkedScreen"
import { RootStack } from "./RootStack"
import { linkParameters } from "./routes"
import { useMobileNavigationTheme } from "./useMobileNavigationTheme"

const Navigation = createStaticNavigation(RootStack)

const openScreen = createNavigationContainerRef<ParamListBase>()

type State = NavigationState | PartialState<NavigationState>

/** A first question or a whole record that one screen hands to the next has no place in an address. */
const withLinkParametersOnly = <Given extends State>(state: Given): Given =>
  ({
    ...state,
    routes: state.routes.map((route) => ({
      ...route,
      params: linkParameters(route.name, route.params),
      ...(route.state && { state: withLinkParametersOnly(route.state) })
    }))
  }) as Given

/** Whether a case or a computer is being chosen for the question on the screen below. */
const isChoiceForQuestion = (params: object | undefined): boolean =>
  (params as { readonly params?: { readonly selectionMode?: string } } | undefined)?.params?.selectionMode ===
  "home"

/**
 * Leaves out the list in which a case or a computer is being chosen for a question. When the page is loaded again, the question
 * is open, and not the list alone.
 */
const withoutChoice = <Given extends State>(state: Given): Given => {
  const routes = state.routes.filter(
    ({ name, params }, index) => index === 0 || name !== "NewTaskSheet" || !isChoiceForQuestion(params)
  )
  return routes.length === state.routes.length ? state : { ...state, routes, index: routes.length - 1 }
}

const changingTabs = <Given extends State>(
  state: Given,
  change: (params: object | undefined) => object
): Given =>
  ({
    ...state,
    routes: state.routes.map((route) =>
      route.name === "MainTabs" ? { ...route, params: change(route.params) } : route
    )
  }) as Given

/** An address without a tab means the first tab, also when the browser goes back to it from another tab. */
const withTab = (params: object | undefined) => ({ tab: INITIAL_MAIN_TAB, ...params })
const withoutFirstTab = (params: { readonly tab?: string } | undefined) =>
  params?.tab === INITIAL_MAIN_TAB ? { ...params, tab: undefined } : { ...params }

const linkPrefixes = [links.home(), "veskora://", "veskora-dev://", "veskora-preview://"]

/** A link that was opened while signed out goes before the one that started the app. */
const initialLink = async () => {
  // This is asked in any case. Only after that does a phone forget its latest link, which it would open again at each new start.
  const started = await links.initial()
  return takePendingUrl() ?? started
}

/** A link of the development client only tells a development build where its code is served. */
const isForApp = (url: string) => !url.includes("expo-development-client")

/** Notes in open alerts that they are from before the link: on a phone, they stay open over the linked page. */
const sayWhereAlertsAreFrom = () => {
  const before = pageTitle()
  noteInAlerts(`这是打开链接之前的提示${before === "" ? "" : `，当时看的是“${before}”`}。`)
}

const drawCaseSteward = (steward: CaseStewardProps) => <CaseStewardCircle {...steward} />

export function RootNavigation() {
  useEndOfFirstPicture()
  useEffect(() => links.forgetPlace, [])
  useEffect(() => links.subscribe(sayWhereAlertsAreFrom), [])
  useEffect(() => closeBeforeLeaving(), [])
  useEffect(
    () =>
      leaveOnBack(() => {
        if (!openScreen.isReady()) return
        if (openScreen.canGoBack()) openScreen.goBack()
        // There is no earlier screen if a link led here, or if the page was loaded again.
        else if (openScreen.getCurrentRoute()?.name !== "MainTabs" && !goBackInBrowser())
          openScreen.dispatch(StackActions.replace("MainTabs"))
      }),
    []
  )
  return (
    <CaseStewardContext value={drawCaseSteward}>
      <Navigation
        ref={openScreen}
        theme={useMobileNavigationTheme()}
        documentTitle={{ enabled: false }}
        linking={{
          prefixes: linkPrefixes,
          filter: isForApp,
          getInitialURL: initialLink,
          getPathFromState: (state, options) =>
            getPathFromState(
              withLinkParametersOnly(changingTabs(withoutChoice(state), withoutFirstTab)),
              options
            ),
          // Any web page can hold a link, so parameters that only the app's own screens may set are dropped.
          getStateFromPath: (path, options) => {
            const state = getStateFromPath(path, options)
            return state && changingTabs(withLinkParametersOnly(state), withTab)
          },
          getActionFromState: followLinkFrom(openScreen)
        }}
      />
    </CaseStewardContext>
  )
}
