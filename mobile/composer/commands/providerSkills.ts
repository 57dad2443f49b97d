import type { ServerProvider, ServerProviderSkill } from "@quarnix/contracts/server/providerStatus"
import { entryOf } from "@quarnix/shared/entryOf"

/** The agent's skills in a case's folder, if the computer has listed them for it; otherwise its general ones. */
export const resolveProviderSkillsForCwd = (
  provider: Pick<ServerProvider, "skills" | "workspaceSnapshots"> | null,
  cwd: string | null
): ReadonlyArray<ServerProviderSkill> => {
  const snapshot = cwd ? provider?.workspaceSnapshots?.find((each) => each.cwd === cwd) : undefined
  return (snapshot ?? provider)?.skills ?? []
}

export const isProviderSkillUserInvocable = ({ enabled, userInvocable }: ServerProviderSkill): boolean =>
  enabled && userInvocable !== false

/** Of skills with the same name, the first one counts. */
export const dedupeProviderSkillsByName = (
  skills: ReadonlyArray<ServerProviderSkill>
): ReadonlyArray<ServerProviderSkill> => {
  const seen = new Set<string>()
  return skills.filter(({ name }) => {
    const key = name.trim().toLowerCase()
    return !seen.has(key) && seen.add(key)
  })
}

export const getProviderSkillsForSlashMenu = (
  skills: ReadonlyArray<ServerProviderSkill>,
  enabled: boolean
): ReadonlyArray<ServerProviderSkill> =>
  enabled ? dedupeProviderSkillsByName(skills.filter(isProviderSkillUserInvocable)) : []

export type SkillSourceKind = "app" | "repo" | "project" | "personal" | "system" | "other"

const SCOPES: Readonly<Record<string, SkillSourceKind>> = {
  repo: "repo",
  repository: "repo",
  project: "project",
  workspace: "project",
  local: "project",
  user: "personal",
  personal: "personal",
  system: "system"
}

/** Where a skill comes from. If it lies in a plugin's folder, that is an app, whatever `scope` says. */
export const resolveProviderSkillSourceKind = ({
  path,
  scope
}: Pick<ServerProviderSkill, "path" | "scope">): SkillSourceKind =>
  /\/\.(?:codex|agents)\/plugins\//.test(path.replaceAll("\\", "/"))
    ? "app"
    : (entryOf(SCOPES, scope?.trim().toLowerCase() ?? "") ?? "other")
