import type { Links } from "./links"

export const links: Pick<Links, "openAppSettings"> = { openAppSettings: async () => undefined }
