import type { Links } from "./links"

export const links: Pick<Links, "hasBroughtUser" | "openAppSettings"> = {
  hasBroughtUser: () => false,
  openAppSettings: async () => undefined
}
