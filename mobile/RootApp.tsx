import { useAtomMount, useAtomValue } from "@effect/atom-react/Hooks"
import { RegistryContext } from "@effect/atom-react/RegistryContext"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { StatusBar } from "expo-status-bar"
import { lazy, Suspense, useEffect } from "react"
import { AccountGate } from "./account/AccountGate"
import { computersAccessAtom } from "./connection/computers/computersAccess"
import { ComputersGate } from "./connection/computers/ComputersGate"
import { connectionAtomRuntime } from "./connection/runtime/connectionRuntime"
import { KeptGate } from "./kept/KeptGate"
import { DecisionsGate } from "./mailbox/DecisionsGate"
import { useAppWindow } from "./platform/device/appWindow"
import { followTimeZone } from "./platform/device/timeZone"
import { AlertHost } from "./platform/screen/alerts"
import { GestureRoot } from "./platform/screen/gestureRoot"
import { KeyboardTracking } from "./platform/screen/keyboardAwareScroll"
import { SafeArea } from "./platform/screen/safeArea"
import { splashScreen } from "./platform/screen/splashScreen"
import { RootNavigation } from "./shell/RootNavigation"
import { firstPicture } from "./start/firstPicture"
import { useAppearancePreferences } from "./theme/appearance/appearance"
import { AppearancePreferencesProvider } from "./theme/appearance/AppearanceProvider"
import { knowIcons } from "./theme/icons/knownIcons"
import { LINE_ICON_BODIES } from "./theme/icons/lineIconBodies"
import { AppLayers } from "./theme/overlays/AppLayers"
import { ConfirmDialogHost } from "./theme/overlays/ConfirmDialogHost"
import { TextInputDialogHost } from "./theme/overlays/TextInputDialogHost"
import { comesOfTap, standsHere } from "./theme/presses/pressGuard"

knowIcons(LINE_ICON_BODIES)
followTimeZone()

/** Registers an alert with the press guard. One that the user has not caused may come where she is about to press. */
const guardAlert = (alert: Element) => standsHere(alert, !comesOfTap())

const isAsked = (page: string) => new URLSearchParams(window.location.search).has(page)

/**
 * For developers: with "?gallery" in the address the browser shows the views that screens are made of, with "?routes" the
 * way to every screen.
 */
const Gallery =
  process.env.EXPO_OS !== "web"
    ? null
    : isAsked("gallery")
      ? lazy(() => import("./shell/GalleryPage"))
      : isAsked("routes")
        ? lazy(() => import("./shell/RoutesPage"))
        : null

/**
 * With "?connections" in the address, the browser shows how each computer is connected, with "?rows" what the rows of long lists
 * cost. These pages show the user's own data, so she has to be signed in.
 */
const MeasuringPage =
  process.env.EXPO_OS !== "web"
    ? null
    : isAsked("connections")
      ? lazy(() => import("./connection/ConnectionsPage"))
      : isAsked("rows")
        ? lazy(() => import("./shell/RowCostPage"))
        : null

/** Hides the splash screen once the user's look is known, and which screen is the first. Nothing else holds it up. */
function SplashScreenCoordinator() {
  const { isReady } = useAppearancePreferences()
  const access = useAtomValue(computersAccessAtom)
  const isKnown = access !== "checking"
  useEffect(() => {
    if (access === "closed" || access === "unreadable") firstPicture.forget()
  }, [access])
  useEffect(() => {
    if (isReady && isKnown) {
      splashScreen.hide().catch((error: unknown) => console.warn("The splash screen did not go.", error))
    }
  }, [isReady, isKnown])
  return null
}

/** The computers stay connected for as long as their owner is signed in, whichever screen is open. */
function Connections() {
  useAtomMount(connectionAtomRuntime)
  return null
}

function AppStatusBar() {
  const { themeAppearance } = useAppearancePreferences()
  return <StatusBar style={themeAppearance === "dark" ? "light" : "dark"} />
}

export function RootApp() {
  useAppWindow()
  return (
    <RegistryContext value={appAtomRegistry}>
      <AppearancePreferencesProvider>
        <SplashScreenCoordinator />
        <GestureRoot>
          <KeyboardTracking>
            <SafeArea>
              <AppStatusBar />
              <AppLayers>
                {Gallery ? (
                  <Suspense>
                    <Gallery />
                  </Suspense>
                ) : (
                  <AccountGate>
                    <ComputersGate>
                      <Connections />
                      {MeasuringPage ? (
                        <Suspense>
                          <MeasuringPage />
                        </Suspense>
                      ) : (
                        <DecisionsGate>
                          <KeptGate>
                            <RootNavigation />
                          </KeptGate>
                        </DecisionsGate>
                      )}
                    </ComputersGate>
                    {/* A question that is open when the user is signed out goes with her screens. */}
                    <ConfirmDialogHost />
                    <TextInputDialogHost />
                  </AccountGate>
                )}
              </AppLayers>
              <AlertHost onShow={guardAlert} />
            </SafeArea>
          </KeyboardTracking>
        </GestureRoot>
      </AppearancePreferencesProvider>
    </RegistryContext>
  )
}
