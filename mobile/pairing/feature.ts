import type { Feature } from "../theme/navigation/feature"
import type { AccountDesktop } from "./relay/accountDesktops"

interface NewConnection {
  readonly mode?: "scan_qr"
  /** Pairs with this computer at once. */
  readonly accountDesktop?: AccountDesktop
}

export const pairing: Feature<
  { Connections: undefined; ConnectionsNew: NewConnection | undefined },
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
    }
  },
  settingsRoutes: {
    SettingsEnvironmentNew: {
      path: "environment-new",
      query: ["mode"],
      screen: () => import("./ConnectionsNewRouteScreen")
    }
  },
  workers: [() => import("./ComputerNameFollower"), () => import("./StaleComputerPrompter")]
}
