import type {
  AdvertisedEndpoint,
  AdvertisedEndpointCompatibility,
  AdvertisedEndpointHostedHttpsCompatibility
} from "@quarnix/contracts/environment/advertisedEndpoints"
import { deriveWsBaseUrl, normalizeHttpBaseUrl } from "./endpointUrls.ts"

/** Whether a page served over HTTPS can call the address. `current` is what is known of it already. */
export const classifyHostedHttpsCompatibility = (
  url: string,
  current: AdvertisedEndpointHostedHttpsCompatibility = "unknown"
): AdvertisedEndpointHostedHttpsCompatibility => {
  if (normalizeHttpBaseUrl(url).startsWith("http:")) return "mixed-content-blocked"
  return current === "mixed-content-blocked" ? "unknown" : current
}

interface AdvertisedEndpointInput extends Pick<
  AdvertisedEndpoint,
  "id" | "label" | "provider" | "httpBaseUrl" | "reachability" | "source" | "isDefault" | "description"
> {
  readonly hostedHttpsCompatibility?: AdvertisedEndpointHostedHttpsCompatibility | null
  readonly desktopCompatibility?: AdvertisedEndpointCompatibility["desktopApp"]
  readonly status?: AdvertisedEndpoint["status"]
}

/** An address at which a computer can be reached, with all that follows from it. */
export const createAdvertisedEndpoint = ({
  desktopCompatibility = "compatible",
  hostedHttpsCompatibility,
  status = "available",
  ...given
}: AdvertisedEndpointInput): AdvertisedEndpoint => ({
  ...given,
  httpBaseUrl: normalizeHttpBaseUrl(given.httpBaseUrl),
  wsBaseUrl: deriveWsBaseUrl(given.httpBaseUrl),
  compatibility: {
    hostedHttpsApp: hostedHttpsCompatibility ?? classifyHostedHttpsCompatibility(given.httpBaseUrl),
    desktopApp: desktopCompatibility
  },
  status
})
