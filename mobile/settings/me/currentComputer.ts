import type { EnvironmentId } from "@quarnix/contracts/identifiers"

/** The computer that the app turns to first: the one chosen last, else one that answers. */
export const pickCurrentComputerId = ({
  connectedIds,
  homeTargetEnvironmentId,
  onlineIds,
  preferredEnvironmentId
}: {
  /** All saved computers, whether they answer or not. */
  readonly connectedIds: ReadonlyArray<EnvironmentId>
  readonly onlineIds: ReadonlyArray<EnvironmentId>
  readonly preferredEnvironmentId: string | undefined
  readonly homeTargetEnvironmentId: string | undefined
}): EnvironmentId | null => {
  const candidates = [preferredEnvironmentId, homeTargetEnvironmentId, ...onlineIds, connectedIds[0]]
  for (const candidate of candidates) {
    const saved = connectedIds.find((environmentId) => environmentId === candidate)
    if (saved !== undefined) return saved
  }
  return null
}
