import * as Cause from "effect/Cause"
import * as Schema from "effect/Schema"
import type { Issue } from "effect/SchemaIssue"

// Says what was wrong with a document and where, for the log: never the values themselves, and never at great length.

const MOST_ENTRIES = 8
const MOST_SEGMENTS = 16
const LONGEST_KEY = 64
const LONGEST_TEXT = 2048

type Path = ReadonlyArray<PropertyKey>

interface Entry {
  readonly message: string
  readonly path: Path
}

const MESSAGES = {
  InvalidType: "Invalid type",
  InvalidValue: "Invalid value",
  Filter: "Invalid value",
  AnyOf: "Invalid value",
  MissingKey: "Missing key",
  UnexpectedKey: "Unexpected key",
  Forbidden: "Forbidden operation",
  OneOf: "Expected exactly one schema member to match"
} as const

/** One issue may stand for several, each of them further inside the value. */
const entriesOf = (issue: Issue, path: Path): ReadonlyArray<Entry> => {
  switch (issue._tag) {
    case "Pointer":
      return entriesOf(issue.issue, [...path, ...issue.path])
    case "Encoding":
      return entriesOf(issue.issue, path)
    case "Composite":
      return issue.issues.flatMap((inner) => entriesOf(inner, path))
    case "AnyOf":
      if (issue.issues.length > 0) return issue.issues.flatMap((inner) => entriesOf(inner, path))
      break
    case "Filter":
      if (issue.issue._tag !== "InvalidValue") return entriesOf(issue.issue, path)
      break
  }
  return [{ message: MESSAGES[issue._tag], path }]
}

const cut = (text: string, longest: number): string =>
  text.length <= longest ? text : `${text.slice(0, longest - 3)}...`

const segmentText = (segment: PropertyKey): string =>
  `[${typeof segment === "number" ? segment : JSON.stringify(cut(String(segment), LONGEST_KEY))}]`

const entryText = ({ message, path }: Entry): string => {
  if (path.length === 0) return message
  const shown = path.slice(0, MOST_SEGMENTS).map(segmentText).join("")
  return `${message}\n  at ${shown}${path.length > MOST_SEGMENTS ? "[...]" : ""}`
}

export const formatSchemaError = ({ reasons }: Cause.Cause<unknown>): string => {
  const failures = reasons.filter(Cause.isFailReason)
  const entries = failures.flatMap(({ error }) =>
    Schema.isSchemaError(error) ? entriesOf(error.issue, []) : []
  )
  if (entries.length === 0) {
    const defects = reasons.filter(Cause.isDieReason).length
    const interruptions = reasons.length - failures.length - defects
    return `Schema validation failed (failureCount=${failures.length}, defectCount=${defects}, interruptionCount=${interruptions}).`
  }
  const hidden = entries.length - MOST_ENTRIES
  const tail = hidden > 0 ? `\n... and ${hidden} more issue(s)` : ""
  const listed = entries.slice(0, MOST_ENTRIES).map(entryText).join("\n")
  return cut(listed, LONGEST_TEXT - tail.length) + tail
}
