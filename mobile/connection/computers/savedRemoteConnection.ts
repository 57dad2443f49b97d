/** A saved computer, as lists show it. */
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
