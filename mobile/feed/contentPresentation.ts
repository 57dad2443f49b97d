import type { ConnectionPresentation } from "@quarnix/client-runtime/connection/presentation"

/** Whether a thread's content can be shown, and if not, why. */
export type ThreadContentPresentation =
  | { readonly kind: "ready" }
  | { readonly kind: "loading" }
  | { readonly kind: "unavailable"; readonly title: string; readonly detail: string }

const unavailable = (title: string, detail: string): ThreadContentPresentation => ({
  kind: "unavailable",
  title,
  detail
})

export const projectThreadContentPresentation = (input: {
  readonly hasDetail: boolean
  readonly detailDeleted: boolean
  readonly detailError: string | null
  readonly connectionState: ConnectionPresentation["phase"]
}): ThreadContentPresentation => {
  if (input.hasDetail) return { kind: "ready" }
  if (input.detailDeleted) return unavailable("会话不可用", "此会话已删除或不再可用。")
  if (input.detailError !== null) return unavailable("无法加载会话", input.detailError)
  return ["connected", "connecting", "reconnecting"].includes(input.connectionState)
    ? { kind: "loading" }
    : unavailable("消息未缓存", "重新连接电脑以加载会话。")
}
