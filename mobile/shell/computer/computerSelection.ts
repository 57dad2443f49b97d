export type ComputerTab = "conversation" | "cases"

/** The computer that was looked at last. If it is not there any more, the first one. */
export const resolveComputerRouteSelection = <Id extends string>({
  availableEnvironmentIds,
  preferredEnvironmentId,
  preferredTab
}: {
  /** The ids of the computers, in the order in which they are shown. */
  readonly availableEnvironmentIds: ReadonlyArray<Id>
  readonly preferredEnvironmentId: string | undefined
  readonly preferredTab: string | undefined
}): { readonly environmentId: Id | undefined; readonly tab: ComputerTab } => ({
  environmentId:
    availableEnvironmentIds.find((id) => id === preferredEnvironmentId) ?? availableEnvironmentIds[0],
  tab: preferredTab === "cases" ? "cases" : "conversation"
})
