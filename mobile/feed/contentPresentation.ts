import { type ConnectionPresentation, isReachedSoon } from "@quarnix/client-runtime/connection/presentation"

/** Whether a thread's content can be shown, and if not, why. */
export type ThreadContentPresentation =
  | { readonly kind: "ready" }
  | { readonly kind: "loading" }
  | {
      readonly kind: "unavailable"
      readonly title: string
      readonly detail: string
      /** True if the content could be loaded as soon as its computer can be reached. */
      readonly awaitsComputer: boolean
    }

const READY: ThreadContentPresentation = { kind: "ready" }
const LOADING: ThreadContentPresentation = { kind: "loading" }

const unavailable = (title: string, detail: string, awaitsComputer = false) =>
  ({ kind: "unavailable", title, detail, awaitsComputer }) satisfies ThreadContentPresentation

/** For a thread that this phone has never opened and can't load now. Without a network, it does not offer to reconnect. */
export const notKept = (phase: ConnectionPresentation["phase"]) =>
  phase === "offline"
    ? unavailable("消息未缓存", "连上网络后会自动加载会话。")
    : unavailable("消息未缓存", "重新连接电脑以加载会话。", true)

export const projectThreadContentPresentation = (input: {
  readonly hasDetail: boolean
  readonly detailDeleted: boolean
  readonly detailError: string | null
  readonly connection: Pick<ConnectionPresentation, "error" | "phase">
}): ThreadContentPresentation => {
  if (input.hasDetail) return READY
  if (input.detailDeleted) return unavailable("会话不可用", "此会话已删除或不再可用。")
  if (input.detailError !== null) return unavailable("无法加载会话", input.detailError)
  return isReachedSoon(input.connection) ? LOADING : notKept(input.connection.phase)
}
