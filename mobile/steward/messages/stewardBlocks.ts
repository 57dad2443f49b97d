import { fieldsOf, type JsonObject } from "@quarnix/shared/jsonFields"
import { entriesOf, textOf } from "../rules/payload"

// A steward writes markdown, and blocks of its own in it. They look like those of conversations and are not the same.

const OPENER = "```veskora:"
const BLOCK = /```veskora:([\w-]+)[ \t]*\r?\n([^]*?)```/gi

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

/** The first that is a text at all, even an empty one. */
const givenText = (...values: ReadonlyArray<unknown>): string =>
  textOf(values.find((value) => typeof value === "string"))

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
  const label = textOf(value, fields["label"], link && "查看")
  return label === "" ? null : { label, link }
}

const parseBriefEntry = (entry: JsonObject): ReadonlyArray<StewardBriefEntry> => {
  const lead = givenText(entry["lead"], entry["title"])
  const text = givenText(entry["text"], entry["summary"], entry["detail"])
  if (lead === "" && text === "") return []
  return [
    {
      lead: lead || "事项",
      unit: textOf(entry["unit"]) || null,
      tone: typeof entry["tone"] === "string" ? textOf(entry["tone"]).toLowerCase() : null,
      text,
      action: actionOf(entry["action"])
    }
  ]
}

const briefOf = (items: ReadonlyArray<StewardBriefEntry>, title: string): ReadonlyArray<StewardRichSegment> =>
  items.length === 0 ? [] : [{ kind: "brief", title: title || null, items }]

const optionOf = (option: JsonObject, place: number): ReadonlyArray<StewardChoiceOption> => {
  const label = textOf(option["label"])
  if (label === "") return []
  return [
    {
      id: textOf(option["id"], `opt-${place}`),
      label,
      hint: textOf(option["description"], option["hint"]) || null,
      ...(Boolean(option["recommended"]) && { recommended: true as const })
    }
  ]
}

const questionOf = (question: JsonObject, place: number): ReadonlyArray<StewardChoiceQuestion> => {
  const title = textOf(question["title"])
  const prompt = textOf(question["prompt"], title)
  const options = entriesOf(question["options"]).flatMap(optionOf)
  if (prompt === "" || options.length === 0) return []
  const id = textOf(question["id"], `q-${place}`)
  return [{ id, title: title || null, prompt, multiSelect: Boolean(question["multiSelect"]), options }]
}

const parseChoicePayload = ({ questions, reason }: JsonObject): ReadonlyArray<StewardRichSegment> => {
  const asked = entriesOf(questions).flatMap(questionOf)
  return asked.length === 0 ? [] : [{ kind: "choice", reason: textOf(reason) || null, questions: asked }]
}

/** Whatever cannot be read, and kinds that this app does not show, are left out. */
const blockOf = (kind: string, body: string): ReadonlyArray<StewardRichSegment> => {
  let fields: JsonObject
  try {
    fields = fieldsOf(JSON.parse(body))
  } catch {
    return []
  }
  switch (kind) {
    case "brief":
      return briefOf(entriesOf(fields["items"]).flatMap(parseBriefEntry), textOf(fields["title"]))
    case "finding":
      return briefOf(parseBriefEntry(fields), "")
    case "choice":
      return parseChoicePayload(fields)
    default:
      return []
  }
}

const markdownOf = (text: string): ReadonlyArray<StewardRichSegment> =>
  text.trim() === "" ? [] : [{ kind: "markdown", text: text.trim() }]

/** What a steward has written, in the order in which it is shown. */
export const splitStewardRichBlocks = (text: string): ReadonlyArray<StewardRichSegment> => {
  if (!text.includes(OPENER)) return text.trim() === "" ? [] : [{ kind: "markdown", text }]
  const segments: Array<StewardRichSegment> = []
  let end = 0
  for (const match of text.matchAll(BLOCK)) {
    segments.push(...markdownOf(text.slice(end, match.index)), ...blockOf(match[1]!.toLowerCase(), match[2]!))
    end = match.index + match[0].length
  }
  // A block that is still being written, or was never closed, is not for reading.
  const rest = text.slice(end)
  const halfAt = rest.toLowerCase().indexOf(OPENER)
  return [...segments, ...markdownOf(halfAt < 0 ? rest : rest.slice(0, halfAt))]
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
