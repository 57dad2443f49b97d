import { useAtomValue } from "@effect/atom-react/Hooks"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ServerProviderSkill } from "@quarnix/contracts/server/providerStatus"
import * as Option from "effect/Option"
import { resolveProviderSkillsForCwd } from "../../composer/commands/providerSkills"
import { useEnvironmentPresentation } from "../../connection/computers/environments"
import { environmentProjects } from "../../connection/environmentProjects"
import { serverEnvironment, useEnvironmentServerConfig } from "../../connection/environmentServers"
import { environmentThreadShells, useThreadShell } from "../../connection/environmentThreadShells"
import { ReplySkillsContext } from "./AssistantMarkdownSegment"
import { RepliesProvider, type RepliesProviderProps } from "./RepliesProvider"
import { useComputerExporter } from "./sharing/answerExporter"

/** The skills of the agent that answers here. The list stays the same object while their names do not change. */
const skillsAtom = threadFamily("reply-skills", (get, thread): ReadonlyArray<ServerProviderSkill> => {
  const { environmentId } = thread
  const shell = get(environmentThreadShells.threadShellAtom(thread))
  const project = shell && get(environmentProjects.projectAtom({ environmentId, projectId: shell.projectId }))
  const provider = get(serverEnvironment.configValueAtom(environmentId))?.providers.find(
    ({ instanceId }) => instanceId === shell?.modelSelection.instanceId
  )
  const skills = resolveProviderSkillsForCwd(provider ?? null, project?.workspaceRoot ?? null)
  const before = Option.getOrElse(get.self<ReadonlyArray<ServerProviderSkill>>(), () => skills)
  const namesOf = (all: ReadonlyArray<ServerProviderSkill>) =>
    all.map(({ displayName, name }) => `${name} ${displayName}`).join()
  return namesOf(before) === namesOf(skills) ? before : skills
})

interface ThreadRepliesProps extends Pick<
  RepliesProviderProps,
  "children" | "feed" | "onUseTemplate" | "unsettledTurnId"
> {
  readonly thread: ScopedThreadRef
  /** True while the agent works, or will do so as soon as waiting messages have been sent. */
  readonly isBusy: boolean
  /** Has the agent try the last turn again. */
  readonly onRetry: () => Promise<void>
}

/** The replies of a conversation on a computer, which makes documents of them and tries again. */
export function ThreadReplies({ isBusy, onRetry, thread, ...replies }: ThreadRepliesProps) {
  const { environmentId } = thread
  const capabilities = useEnvironmentServerConfig(environmentId)?.environment.capabilities
  const isConnected = useEnvironmentPresentation(environmentId).presentation?.connection.phase === "connected"
  const canRetry = capabilities?.veskoraThreadActions?.retry === true && isConnected && !isBusy
  return (
    <ReplySkillsContext value={useAtomValue(skillsAtom(thread))}>
      <RepliesProvider
        {...replies}
        conversationTitle={useThreadShell(thread)?.title ?? ""}
        exporter={useComputerExporter(environmentId)}
        onRetry={canRetry ? onRetry : null}
      />
    </ReplySkillsContext>
  )
}
