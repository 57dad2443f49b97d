import { fieldsOf, isJsonObject, type JsonObject } from "@quarnix/shared/jsonFields"
import { RICH_BLOCK_LABELS } from "../../markdown/blocks/blockKinds"
import { withoutHalves } from "../../markdown/text/parse/withoutHalves"
import { labelIn } from "../rules/labels"
import { joined, listOf, textOf, untapped, wordsOf } from "../rules/payload"
import { type StewardBlock, stewardBlocks } from "./blocksInText"

// A steward writes markdown, and blocks of its own in it. They look like those of conversations and are not the same.

export type StewardBriefLink =
  | { readonly type: "project"; readonly projectId: string }
  | { readonly type: "artifact"; readonly artifactId: string }
  | { readonly type: "schedule" | "revenue" | "handoff" | "files" }

export interface StewardBriefEntry {
  /** The figure, date or word by which the row is found. */
  readonly lead: string
  readonly unit: string | null
  readonly tone: string | null
  readonly text: string
  readonly action: { readonly label: string; readonly link: StewardBriefLink | null } | null
}

interface StewardChoiceOption {
  readonly id: string
  readonly label: string
  readonly hint: string | null
  readonly recommended?: true
}

export interface StewardChoiceQuestion {
  readonly id: string
  readonly title: string | null
  readonly prompt: string
  readonly multiSelect: boolean
  readonly options: ReadonlyArray<StewardChoiceOption>
}

type StewardRichSegment =
  | { readonly kind: "markdown"; readonly text: string }
  | {
      readonly kind: "brief"
      readonly title: string | null
      readonly items: ReadonlyArray<StewardBriefEntry>
    }
  | {
      readonly kind: "choice"
      readonly reason: string | null
      readonly questions: ReadonlyArray<StewardChoiceQuestion>
    }

/** Links to files on the computer open nothing in the app. */
export const isStewardBriefLinkNavigable = (link: StewardBriefLink | null): boolean =>
  link !== null && link.type !== "files"

const linkOf = ({ artifactId, projectId, type }: JsonObject): StewardBriefLink | null => {
  switch (type) {
    case "project":
      return textOf(projectId) === "" ? null : { type, projectId: textOf(projectId) }
    case "artifact":
      return textOf(artifactId) === "" ? null : { type, artifactId: textOf(artifactId) }
    case "schedule":
    case "revenue":
    case "files":
    case "handoff":
      return { type }
    default:
      return null
  }
}

const actionOf = (value: unknown): StewardBriefEntry["action"] => {
  const fields = fieldsOf(value)
  const link = linkOf(fieldsOf(fields["link"]))
  const label = wordsOf(typeof value === "string" ? value : null, fields["label"], link && "查看")
  return label === "" ? null : { label, link }
}

const parseBriefEntry = (given: unknown): ReadonlyArray<StewardBriefEntry> => {
  const entry = fieldsOf(given)
  const { action, tone, unit, ...others } = entry
  const said = wordsOf(entry["text"], entry["summary"], entry["detail"])
  // A title alone is a sentence, for which the column of figures has no room.
  const lead = wordsOf(entry["lead"], said && entry["title"])
  const text = said || (lead === "" ? wordsOf(typeof given === "object" ? others : given) : "")
  if (lead === "" && text === "") return []
  return [
    {
      lead: lead || "事项",
      // A unit means nothing without its figure.
      unit: (lead && wordsOf(unit)) || null,
      tone: typeof tone === "string" ? textOf(tone).toLowerCase() : null,
      text,
      action: actionOf(action)
    }
  ]
}

const briefOf = (items: ReadonlyArray<StewardBriefEntry>, title: string): ReadonlyArray<StewardRichSegment> =>
  items.length === 0 ? [] : [{ kind: "brief", title: title || null, items }]

const optionOf = (given: unknown, place: number): ReadonlyArray<StewardChoiceOption> => {
  const option = fieldsOf(given)
  const label = wordsOf(option["label"], given)
  if (label === "") return []
  return [
    {
      id: textOf(option["id"], `opt-${place}`),
      label,
      hint: wordsOf(option["description"], option["hint"]) || null,
      ...(Boolean(option["recommended"]) && { recommended: true as const })
    }
  ]
}

/** Reads a question. The lawyer answers one without options in the message field. */
const questionOf = (given: unknown, place: number): ReadonlyArray<StewardChoiceQuestion> => {
  const question = fieldsOf(given)
  const title = wordsOf(question["title"])
  const asked = wordsOf(
    question["prompt"],
    title,
    question["question"],
    typeof given === "string" ? given : null
  )
  if (asked === "") return []
  const offered = question["options"]
  const options = Array.isArray(offered) ? offered.flatMap(optionOf) : []
  const prompt = joined([asked, untapped(offered, options)], "\n")
  const id = textOf(question["id"], `q-${place}`)
  return [{ id, title: title || null, prompt, multiSelect: Boolean(question["multiSelect"]), options }]
}

const parseChoicePayload = (
  questions: ReadonlyArray<unknown>,
  reason: unknown
): ReadonlyArray<StewardRichSegment> => {
  const asked = questions.flatMap(questionOf)
  return asked.length === 0 ? [] : [{ kind: "choice", reason: wordsOf(reason) || null, questions: asked }]
}

/** The names of blocks, for the note that a block can't be shown. Some kinds are only supported in other conversations. */
const NOT_READ: Readonly<Record<string, string>> = {
  ...RICH_BLOCK_LABELS,
  brief: "清单",
  finding: "发现"
}

/** Blocks of other kinds are the steward's own notes, and are left out without a word. */
const notRead = (kind: string): ReadonlyArray<StewardRichSegment> => {
  const what = labelIn(NOT_READ, kind)
  const text = `（这里的${what}没能显示，请到电脑上查看，或让助理重发。）`
  return what === undefined ? [] : [{ kind: "markdown", text }]
}

/** The entries of a block. Agents may give the list another name, or send a single entry without a list. */
const entriesOf = (json: unknown, name: "items" | "questions"): ReadonlyArray<unknown> => {
  if (!isJsonObject(json)) return listOf(json)
  if (json[name] !== undefined) return listOf(json[name])
  const { lead, options, text } = json
  const isEntry = Boolean(lead ?? options ?? text)
  const list = isEntry ? undefined : Object.values(json).find(Array.isArray)
  return list ?? (Object.keys(json).length === 0 ? [] : [json])
}

/** An empty list shows nothing. If a list has entries and none of them can be read, the lawyer is told. */
const orNotRead = (
  kind: string,
  entries: ReadonlyArray<unknown>,
  segments: ReadonlyArray<StewardRichSegment>
): ReadonlyArray<StewardRichSegment> =>
  segments.length === 0 && entries.length > 0 ? notRead(kind) : segments

const segmentsOf = ({ json, kind }: StewardBlock): ReadonlyArray<StewardRichSegment> => {
  if (json === undefined) return notRead(kind)
  const { reason, title } = fieldsOf(json)
  switch (kind) {
    case "brief": {
      const items = entriesOf(json, "items")
      const name = items[0] === json ? "" : wordsOf(title)
      return orNotRead(kind, items, briefOf(items.flatMap(parseBriefEntry), name))
    }
    case "finding": {
      const found = Array.isArray(json) ? json : [json]
      return orNotRead(kind, found, briefOf(found.flatMap(parseBriefEntry), ""))
    }
    case "choice": {
      const questions = entriesOf(json, "questions")
      return orNotRead(kind, questions, parseChoicePayload(questions, reason))
    }
    default:
      return notRead(kind)
  }
}

const markdownOf = (text: string): ReadonlyArray<StewardRichSegment> =>
  text.trim() === "" ? [] : [{ kind: "markdown", text: text.trim() }]

/** What a steward has written, in the order in which it is shown. */
export const splitStewardRichBlocks = (
  written: string,
  { isGrowing = false } = {}
): ReadonlyArray<StewardRichSegment> => {
  const text = isGrowing ? withoutHalves(written) : written
  const blocks = stewardBlocks(text, { isGrowing })
  if (blocks.length === 0) return text.trim() === "" ? [] : [{ kind: "markdown", text }]
  const segments: Array<StewardRichSegment> = []
  let end = 0
  for (const block of blocks) {
    segments.push(...markdownOf(text.slice(end, block.start)))
    if (!block.isGrowing) segments.push(...segmentsOf(block))
    end = block.end
  }
  return [...segments, ...markdownOf(text.slice(end))]
}

/** How many rows the briefs of a message have, and what the first calls itself. */
export const summarizeStewardBriefs = (
  text: string
): { readonly itemCount: number; readonly firstTitle: string | null } => {
  const briefs = splitStewardRichBlocks(text).filter((segment) => segment.kind === "brief")
  return {
    itemCount: briefs.reduce((count, { items }) => count + items.length, 0),
    firstTitle: briefs.find(({ title }) => title !== null)?.title ?? null
  }
}
