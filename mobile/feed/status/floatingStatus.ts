import { type ConnectionPresentation, PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"

/** The one thing that a capsule above the composer says of the thread or its computer. */
export type FloatingWorkingStatus =
  | { readonly kind: "working"; readonly startedAt: string }
  /** The agent makes room in its memory. */
  | { readonly kind: "compacting" }
  | { readonly kind: "syncing"; readonly label: string }
  | { readonly kind: "preparing"; readonly label: string }
  | {
      readonly kind: "connection"
      readonly tone: "reconnecting" | "unavailable"
      readonly label: string
      readonly onPress: () => void
    }

export const connectionFloatingStatus = (record: {
  readonly connectionError: string | null
  readonly connectionState: ConnectionPresentation["phase"]
  readonly environmentLabel?: string | undefined
  /** True if another phone has taken over the computer. */
  readonly replaced: boolean
  readonly onReconnect: () => void
}): FloatingWorkingStatus | null => {
  const { connectionError, connectionState, environmentLabel: name = "电脑", onReconnect } = record
  const status = (tone: "reconnecting" | "unavailable", label: string): FloatingWorkingStatus => ({
    kind: "connection",
    tone,
    label,
    onPress: onReconnect
  })
  if (record.replaced) return status("unavailable", "电脑正被另一部手机使用，点此切换")
  switch (connectionState) {
    case "connected":
      return null
    case "connecting":
    case "reconnecting":
      return status(
        "reconnecting",
        connectionError === null ? `正在重新连接 ${name}…` : `连接失败，正在重试 ${name}…`
      )
    case "offline":
      return status("unavailable", PHONE_OFFLINE)
    case "error":
      return status("unavailable", `无法连接到 ${name}${connectionError ? `：${connectionError}` : ""}`)
    case "available":
      return status("unavailable", `${name} 未连接`)
  }
}
