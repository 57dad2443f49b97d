import { CONNECTIONS_NEW_SCAN_PARAMS } from "../connection/computers/pairingRoutes"
import type { Feature } from "../theme/navigation/feature"
import type { AccountDesktop } from "./relay/accountDesktops"

interface NewConnection {
  readonly mode?: "scan_qr"
  /** Pairs with this computer at once. */
  readonly accountDesktop?: AccountDesktop
}

export const pairing: Feature<
  {
    Connections: undefined
    ConnectionsNew: NewConnection | undefined
    ConnectionsScanned: NewConnection | undefined
  },
  { SettingsEnvironmentNew: NewConnection | undefined }
> = {
  routes: {
    Connections: {
      path: "connections",
      presentation: "card",
      screen: () => import("./ConnectionsRouteScreen")
    },
    ConnectionsNew: {
      path: "connections/new",
      query: ["mode"],
      presentation: "card",
      screen: () => import("./ConnectionsNewRouteScreen")
    },
    // A computer's QR code is such a link, which the system's camera opens in the app. Any web page can hold one, too, so its
    // content is ignored, and the user has to scan the code here.
    ConnectionsScanned: {
      path: "pair",
      given: CONNECTIONS_NEW_SCAN_PARAMS,
      presentation: "card",
      screen: () => import("./ConnectionsNewRouteScreen")
    }
  },
  settingsRoutes: {
    SettingsEnvironmentNew: {
      path: "environment-new",
      query: ["mode"],
      screen: () => import("./ConnectionsNewRouteScreen")
    }
  },
  workers: [
    () => import("./ComputerNameFollower"),
    () => import("./LateRelays"),
    () => import("./StaleComputerPromptWorker")
  ]
}
