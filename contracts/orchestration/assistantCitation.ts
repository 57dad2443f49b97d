import * as Schema from "effect/Schema"
import { EnvironmentId, MessageId, ThreadId } from "../identifiers.ts"
import { NonNegativeInt } from "../schema.ts"

export const ASSISTANT_CITATION_MAX_TEXT_LENGTH = 8000
export const ASSISTANT_CITATION_MAX_COMMENT_LENGTH = 8000
export const ASSISTANT_CITATION_CONTEXT_LENGTH = 32

const MAX_ID_LENGTH = 512

const Context = Schema.String.check(Schema.isMaxLength(ASSISTANT_CITATION_CONTEXT_LENGTH))

/** A span of an assistant's message that the user quotes. */
export const AssistantCitation = Schema.Struct({
  version: Schema.Literal(1),
  environmentId: EnvironmentId.check(Schema.isMaxLength(MAX_ID_LENGTH)),
  threadId: ThreadId.check(Schema.isMaxLength(MAX_ID_LENGTH)),
  messageId: MessageId.check(Schema.isMaxLength(MAX_ID_LENGTH)),
  text: Schema.String.check(
    Schema.isMaxLength(ASSISTANT_CITATION_MAX_TEXT_LENGTH),
    Schema.makeFilter((text) => text.trim() !== "", { expected: "text that is not blank" })
  ),
  comment: Schema.optionalKey(Schema.String.check(Schema.isMaxLength(ASSISTANT_CITATION_MAX_COMMENT_LENGTH))),
  /** Where the span begins in the message, and the offset just past it. */
  start: NonNegativeInt,
  end: NonNegativeInt,
  /** The message's text just before and just after the span. */
  prefix: Context,
  suffix: Context
}).check(Schema.makeFilter(({ start, end }) => end > start, { expected: "a span that ends after its start" }))
export type AssistantCitation = typeof AssistantCitation.Type
