import { PROVIDER_DISPLAY_NAMES } from "@quarnix/contracts/providers/modelDefaults"
import type { ServerProvider } from "@quarnix/contracts/server/providerStatus"

/** How one configured agent of a computer is told from the others. */
export interface ProviderInstanceLook {
  readonly driver: string
  readonly displayName: string
  /** A colour such as "#1a2b3c". */
  readonly accentColor: string | undefined
  readonly showBadge: boolean
}

/** "claudeAgent_work" is "Claude Agent Work". */
const humanised = (id: string) =>
  id
    .replaceAll(/([a-z])([A-Z])/g, "$1 $2")
    .replaceAll(/[_-]+/g, " ")
    .trim()
    .replaceAll(/(?<=^|\s)\S/g, (letter) => letter.toUpperCase())

/** The user's own name for it, else what its id says, where that says more than which agent it is. */
const resolveProviderInstanceDisplayName = ({
  displayName = "",
  driver,
  instanceId
}: Pick<ServerProvider, "displayName" | "driver" | "instanceId">): string => {
  const driverName = PROVIDER_DISPLAY_NAMES.get(driver) ?? humanised(driver)
  const given = displayName.trim()
  if (given !== "" && given !== driverName) return given
  const isDefault = (instanceId as string) === driver
  return (isDefault ? given : humanised(instanceId)) || driverName
}

/** Two letters: of the first two words, or of the only one. */
export const providerInstanceInitials = (name: string): string => {
  const [first = "", second] = name.split(/[\s_-]+/).filter(Boolean)
  const letters = second === undefined ? [...first].slice(0, 2) : [[...first][0], [...second][0]]
  return letters.join("").toUpperCase()
}

const normalizeProviderAccentColor = (color: string | undefined): string | undefined =>
  /^#[\da-f]{6}$/i.exec(color?.trim() ?? "")?.[0]

/** An agent has a badge where it alone would not say which of several it is, or where the user gave it a colour. */
export const providerInstanceLook = (
  provider: ServerProvider,
  providers: ReadonlyArray<ServerProvider>
): ProviderInstanceLook => {
  const accentColor = normalizeProviderAccentColor(provider.accentColor)
  return {
    driver: provider.driver,
    displayName: resolveProviderInstanceDisplayName(provider),
    accentColor,
    showBadge:
      accentColor !== undefined || providers.filter(({ driver }) => driver === provider.driver).length > 1
  }
}
