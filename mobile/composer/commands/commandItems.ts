import type {
  ServerProvider,
  ServerProviderSkill,
  ServerProviderSlashCommand
} from "@quarnix/contracts/server/providerStatus"
import type { ProjectEntry } from "@quarnix/contracts/workspace/projectEntries"
import { searchable, textFinder } from "@quarnix/shared/textFinder"
import { fileBasename } from "../../markdown/links/filePaths"
import {
  type ComposerTrigger,
  type EditedText,
  replaceTextRange,
  serializeComposerFileLink
} from "./composerTrigger"
import {
  dedupeProviderSkillsByName,
  getProviderSkillsForSlashMenu,
  isProviderSkillUserInvocable
} from "./providerSkills"
import {
  insertRankedSearchResult,
  normalizeSearchQuery,
  type RankedResult,
  scoreQueryMatch
} from "./searchScoring"

/** One line of the menu above the composer. */
export type ComposerCommandItem = {
  readonly id: string
  readonly label: string
  readonly description: string
} & (
  | { readonly type: "slash-command"; readonly command: "model" }
  | { readonly type: "provider-slash-command"; readonly command: ServerProviderSlashCommand }
  | { readonly type: "skill"; readonly skill: ServerProviderSkill }
  | ({ readonly type: "path" } & ProjectEntry)
)

const MODEL_COMMAND: ComposerCommandItem = {
  type: "slash-command",
  id: "cmd:model",
  label: "/model",
  description: "切换模型",
  command: "model"
}

const skillItem = (skill: ServerProviderSkill, label: string): ComposerCommandItem => ({
  type: "skill",
  id: `skill:${skill.name}`,
  label,
  description: skill.shortDescription ?? skill.description ?? "",
  skill
})

interface SlashCommandQuery {
  readonly query: string
  /** True if the "/" begins the message: only there do the agent's own commands count. */
  readonly atMessageStart: boolean
  readonly hasCompactableConversation: boolean
  readonly selectedProviderStatus: Pick<ServerProvider, "slashCommands"> | null
}

const buildComposerSlashCommandItems = ({
  query,
  atMessageStart,
  hasCompactableConversation,
  selectedProviderStatus
}: SlashCommandQuery): ReadonlyArray<ComposerCommandItem> => {
  const term = query.toLowerCase()
  const own = (atMessageStart ? (selectedProviderStatus?.slashCommands ?? []) : []).filter(
    ({ name }) =>
      name.toLowerCase().includes(term) &&
      name !== "feedback" &&
      (name !== "compact" || hasCompactableConversation)
  )
  return [
    ...(MODEL_COMMAND.label.slice(1).includes(term) ? [MODEL_COMMAND] : []),
    ...own.map((command): ComposerCommandItem => ({
      type: "provider-slash-command",
      id: `pcmd:${command.name}`,
      label: `/${command.name}`,
      description: command.description ?? "",
      command
    }))
  ]
}

/** "/skill" and "/skill:" find all skills. */
const matchesSlashSkillQuery = (skill: ServerProviderSkill, query: string): boolean => {
  if (!skill.enabled) return false
  const finds = textFinder(query.replace(/^skill(?:$|:)/i, ""))
  return [skill.name, skill.displayName, skill.shortDescription, skill.description].some(
    (text) => text !== undefined && finds(text)
  )
}

const MOST_SKILLS = 20

const NAME_BASES = { exactBase: 0, prefixBase: 2, boundaryBase: 4, includesBase: 6, fuzzyBase: 100 }
const DISPLAY_NAME_BASES = { exactBase: 1, prefixBase: 3, boundaryBase: 5, includesBase: 7, fuzzyBase: 110 }
const SHORT_DESCRIPTION_BASES = { exactBase: 20, prefixBase: 22, boundaryBase: 24, includesBase: 26 }
const DESCRIPTION_BASES = { exactBase: 30, prefixBase: 32, boundaryBase: 34, includesBase: 36 }

const skillScore = (
  { description, displayName, name, shortDescription }: ServerProviderSkill,
  query: string
): number | null => {
  const score = (
    value: string | undefined,
    bases: Omit<Parameters<typeof scoreQueryMatch>[0], "value" | "query">
  ) => scoreQueryMatch({ value: searchable(value ?? ""), query, ...bases })
  const scores = [
    score(name, { ...NAME_BASES, boundaryMarkers: ["-", "_", "/"] }),
    score(displayName ?? name, DISPLAY_NAME_BASES),
    score(shortDescription, SHORT_DESCRIPTION_BASES),
    score(description, DESCRIPTION_BASES)
  ].filter((each) => each !== null)
  return scores.length === 0 ? null : Math.min(...scores)
}

const searchedSkills = (
  skills: ReadonlyArray<ServerProviderSkill>,
  raw: string
): ReadonlyArray<ServerProviderSkill> => {
  const candidates = dedupeProviderSkillsByName(skills.filter(isProviderSkillUserInvocable))
  const query = normalizeSearchQuery(raw, { trimLeadingPattern: /^\$+/ })
  if (query === "") return candidates.slice(0, MOST_SKILLS)
  const results: Array<RankedResult<ServerProviderSkill>> = []
  for (const item of candidates) {
    const score = skillScore(item, query)
    if (score === null) continue
    const tieBreaker = `${(item.displayName ?? item.name).toLowerCase()}\u0000${item.name}`
    insertRankedSearchResult(results, { item, score, tieBreaker }, MOST_SKILLS)
  }
  return results.map(({ item }) => item)
}

const pathItem = ({ kind, path }: ProjectEntry): ComposerCommandItem => {
  const label = fileBasename(path)
  return {
    type: "path",
    id: `path:${path}`,
    label,
    description: path.slice(0, Math.max(0, path.lastIndexOf(label) - 1)),
    path,
    kind
  }
}

interface CommandItemSources extends Pick<
  SlashCommandQuery,
  "hasCompactableConversation" | "selectedProviderStatus"
> {
  readonly trigger: ComposerTrigger | null
  readonly skills: ReadonlyArray<ServerProviderSkill>
  /** The files that the computer found for an "@". */
  readonly entries: ReadonlyArray<ProjectEntry>
}

export const composerCommandItems = ({
  trigger,
  skills,
  entries,
  ...commands
}: CommandItemSources): ReadonlyArray<ComposerCommandItem> => {
  switch (trigger?.kind) {
    case "slash-command": {
      const { query, rangeStart } = trigger
      return [
        ...buildComposerSlashCommandItems({ ...commands, query, atMessageStart: rangeStart === 0 }),
        ...getProviderSkillsForSlashMenu(skills, true)
          .filter((skill) => matchesSlashSkillQuery(skill, query))
          .map((skill) => skillItem(skill, `skill:${skill.name}`))
      ]
    }
    case "skill":
      return searchedSkills(skills, trigger.query).map((skill) =>
        skillItem(skill, skill.displayName ?? skill.name)
      )
    case "path":
      return entries.map(pathItem)
    default:
      return []
  }
}

const replacementOf = (item: ComposerCommandItem): string => {
  switch (item.type) {
    // The command is carried out on the spot, and is no part of the message.
    case "slash-command":
      return ""
    case "path":
      return serializeComposerFileLink(item.path)
    case "skill":
      return `$${item.skill.name}`
    case "provider-slash-command":
      return `/${item.command.name}`
  }
}

/**
 * The text after a menu entry was chosen. "/model" acts at once and leaves nothing in it; other entries are for the agent to
 * read.
 */
export const resolveComposerCommandSelection = ({
  draftMessage,
  trigger,
  item
}: {
  readonly draftMessage: string
  readonly trigger: ComposerTrigger
  readonly item: ComposerCommandItem
}): EditedText => {
  const replacement = replacementOf(item)
  const text = replacement === "" ? "" : `${replacement} `
  return replaceTextRange(draftMessage, trigger.rangeStart, trigger.rangeEnd, text)
}
