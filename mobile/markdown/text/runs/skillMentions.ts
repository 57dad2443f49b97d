import type { NativeMarkdownRun } from "./markdownRun"

/** An agent's skill, which a text may name with "$". */
export interface MentionableSkill {
  readonly name: string
  /** Shown in the text in place of "$" and the name. */
  readonly label?: string | undefined
}

const MENTION = /(?<!\S)\$((?=\S*\p{L})[\p{L}\p{N}][\p{L}\p{N}:_-]*)(?!\S)/gu

/** "$5k" and "$1e6" are money. */
const AMOUNT = /^\d[\d_]*(?:[kmbt]|e\d+)?$/i

const marked = (
  run: NativeMarkdownRun,
  skills: ReadonlyArray<MentionableSkill>
): ReadonlyArray<NativeMarkdownRun> => {
  if (run.code || run.href !== undefined || !run.text.includes("$")) return [run]
  const runs: Array<NativeMarkdownRun> = []
  let end = 0
  for (const { 0: text, 1: name = "", index } of run.text.matchAll(MENTION)) {
    const skill = AMOUNT.test(name) ? undefined : skills.find((each) => each.name === name)
    if (skill === undefined) continue
    if (index > end) runs.push({ ...run, text: run.text.slice(end, index) })
    runs.push({ ...run, text: skill.label || text, skillName: name })
    end = index + text.length
  }
  if (end < run.text.length) runs.push({ ...run, text: run.text.slice(end) })
  return runs
}

export const decorateSkillRuns = (
  runs: ReadonlyArray<NativeMarkdownRun>,
  skills: ReadonlyArray<MentionableSkill>
): ReadonlyArray<NativeMarkdownRun> =>
  skills.length === 0 ? runs : runs.flatMap((run) => marked(run, skills))
