/** A saved computer, as lists show it. Fields not named here are kept as they are. */
export interface SavedRemoteConnection {
  readonly environmentId: string
  readonly environmentLabel: string
  readonly pairingUrl: string
  readonly displayUrl: string
  readonly httpBaseUrl: string
  readonly wsBaseUrl: string
  readonly bearerToken: string | null
  readonly authenticationMethod?: "bearer" | "dpop"
  readonly relayManaged?: true
  readonly dpopAccessToken?: string
}

export const isRelayManagedConnection = (
  connection: Pick<SavedRemoteConnection, "relayManaged" | "authenticationMethod">
) => connection.relayManaged === true || connection.authenticationMethod === "dpop"

/** Without the access token, which is renewed all the time. */
export const toStableSavedRemoteConnection = (connection: SavedRemoteConnection): SavedRemoteConnection => {
  if (!isRelayManagedConnection(connection) || !connection.dpopAccessToken) return connection
  const { dpopAccessToken: _, ...stable } = connection
  return stable
}
