/** A computer and how it is reached, in one record. */
export interface SavedRemoteConnection {
  readonly environmentId: string
  readonly environmentLabel: string
  /** Empty where there is none. */
  readonly pairingUrl: string
  readonly displayUrl: string
  readonly httpBaseUrl: string
  readonly wsBaseUrl: string
  readonly bearerToken: string | null
  /** "dpop" for a computer that is reached through the relay. */
  readonly authenticationMethod: "bearer" | "dpop"
  readonly relayManaged?: true
  /** The relay's access token, which is there only while connected through the relay. */
  readonly dpopAccessToken?: string
}

export const isRelayManagedConnection = ({
  authenticationMethod,
  relayManaged
}: Partial<SavedRemoteConnection>): boolean => relayManaged === true || authenticationMethod === "dpop"

/** The connection without the relay's access token, which is asked for anew. */
export const toStableSavedRemoteConnection = (connection: SavedRemoteConnection): SavedRemoteConnection => {
  if (!isRelayManagedConnection(connection) || !connection.dpopAccessToken) return connection
  const { dpopAccessToken: _, ...stable } = connection
  return stable
}
