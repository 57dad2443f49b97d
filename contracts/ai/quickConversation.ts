import * as Schema from "effect/Schema"

// A quick conversation as phones and computers send it to each other. Fields that this version does not know are kept. The
// phone leaves out an optional field that has no value, and never sends null.

/** Counts characters as people do: an emoji is one character, although its `length` is 2. */
const atMost = (characters: number) =>
  Schema.makeFilter((text: string) => text.length <= characters || Array.from(text).length <= characters, {
    expected: `at most ${characters} characters`
  })

export const Instant = Schema.String.check(
  Schema.makeFilter(
    (text: string) =>
      /^\d{4}-\d\d-\d\dT\d\d:\d\d(?::\d\d(?:\.\d+)?)?(?:Z|[+-]\d\d:\d\d)$/.test(text) &&
      !Number.isNaN(Date.parse(text)),
    { expected: "an instant" }
  )
)

export const QUICK_TITLE_MAX_CHARACTERS = 120

/** The limit for the text that was recognised in one attachment, in characters. */
export const QUICK_OCR_TEXT_MAX_LENGTH = 20_000

export const Role = Schema.Literals(["phone", "desktop"])

export const QuickConversationMeta = Schema.Struct({
  id: Schema.NonEmptyString,
  title: Schema.String.check(
    Schema.makeFilter((title: string) => title.trim() !== "", { expected: "a title" }),
    atMost(QUICK_TITLE_MAX_CHARACTERS)
  ),
  /** When the title was last changed. Of two titles, the later one holds. */
  titleUpdatedAt: Instant,
  createdAt: Instant,
  createdBy: Schema.Struct({
    role: Role,
    deviceId: Schema.NonEmptyString,
    label: Schema.optionalKey(Schema.String)
  })
})
export type QuickConversationMeta = typeof QuickConversationMeta.Type

/** What a turn keeps of a file: never the file itself, only what could be read in it. */
export const QuickTurnAttachment = Schema.Struct({
  kind: Schema.Literals(["image", "file"]),
  name: Schema.String,
  ocrText: Schema.optionalKey(Schema.String.check(atMost(QUICK_OCR_TEXT_MAX_LENGTH)))
})
export type QuickTurnAttachment = typeof QuickTurnAttachment.Type

export const QuickTurnStep = Schema.Struct({
  kind: Schema.Literals(["web_search", "law_search", "law_article", "ocr", "other"]),
  title: Schema.String,
  detail: Schema.optionalKey(Schema.String)
})
export type QuickTurnStep = typeof QuickTurnStep.Type

export const QuickTurnCitation = Schema.Struct({
  marker: Schema.String,
  title: Schema.String,
  url: Schema.optionalKey(Schema.String)
})
export type QuickTurnCitation = typeof QuickTurnCitation.Type

/** One question and its answer. */
export const QuickTurn = Schema.Struct({
  id: Schema.NonEmptyString,
  conversationId: Schema.String,
  ranOn: Role,
  deviceId: Schema.NonEmptyString,
  deviceLabel: Schema.optionalKey(Schema.String),
  user: Schema.Struct({
    text: Schema.String,
    createdAt: Instant,
    attachments: Schema.Array(QuickTurnAttachment)
  }),
  answer: Schema.Struct({
    text: Schema.String,
    /** An answer that is still being written is already stored as "stopped": that stays true if the rest never arrives. */
    status: Schema.Literals(["completed", "stopped", "failed"]),
    completedAt: Instant,
    errorText: Schema.optionalKey(Schema.String),
    model: Schema.optionalKey(
      Schema.Struct({ id: Schema.NonEmptyString, label: Schema.optionalKey(Schema.String) })
    )
  }),
  steps: Schema.Array(QuickTurnStep),
  citations: Schema.optionalKey(Schema.Array(QuickTurnCitation))
})
export type QuickTurn = typeof QuickTurn.Type
