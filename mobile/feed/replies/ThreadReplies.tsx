import { createEnvironmentRpcCommand } from "@quarnix/client-runtime/state/environmentCells"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import { useThreadShell } from "../../connection/environmentThreadShells"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { runOrThrow } from "../../connection/runOrThrow"
import { userFacingErrorText } from "../../theme/errorTexts"
import { showTopToast } from "../../theme/overlays/topToast"
import { RepliesProvider, type RepliesProviderProps } from "./RepliesProvider"
import { useComputerExporter } from "./sharing/answerExporter"

const retryThreadCommand = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-thread:retry",
  tag: WS_METHODS.veskoraThreadRetry
})

/** What comes of it arrives with the conversation; a refusal is told here. */
const retryThread = async ({ environmentId, threadId }: ScopedThreadRef): Promise<void> => {
  try {
    await runOrThrow(retryThreadCommand, { environmentId, input: { threadId } })
  } catch (error) {
    showTopToast(userFacingErrorText(error, "没有重试成功，请稍后再试"))
  }
}

interface ThreadRepliesProps extends Pick<
  RepliesProviderProps,
  "children" | "feed" | "onUseTemplate" | "unsettledTurnId"
> {
  readonly thread: ScopedThreadRef
  /** The agent works, or will as soon as what waits has been sent. */
  readonly isBusy: boolean
}

/** The replies of a conversation on a computer, which makes documents of them and tries again. */
export function ThreadReplies({ isBusy, thread, ...replies }: ThreadRepliesProps) {
  const { environmentId } = thread
  const capabilities = useEnvironmentServerConfig(environmentId)?.environment.capabilities
  const canRetry = capabilities?.veskoraThreadActions?.retry === true && !isBusy
  return (
    <RepliesProvider
      {...replies}
      conversationTitle={useThreadShell(thread)?.title ?? ""}
      exporter={useComputerExporter(environmentId)}
      onRetry={canRetry ? () => retryThread(thread) : null}
    />
  )
}
