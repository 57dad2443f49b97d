import type { ComposerInlineToken } from "./inlineTokens"
import type { TextSelection } from "./nativeEvents"

// What the field is told, as text: the form in which a native view takes it in one piece.

/** How one chip looks. */
export interface TokenPresentation extends Pick<ComposerInlineToken, "type" | "source" | "start" | "end"> {
  readonly label: string
  /** The picture for a file's kind. */
  readonly iconUri: string | null
}

export interface ComposerDocument {
  readonly value: string
  /** Null leaves the caret to the field. */
  readonly selection: TextSelection | null
  readonly tokensJson: string
  /** The number of the event that this document answers. The field ignores a document that is older than its last event. */
  readonly mostRecentEventCount: number
  /** True if the document only repeats what the field said last, so that nothing but the chips can be new. */
  readonly isNativeEcho: boolean
}

export interface ComposerTheme {
  /** The colour of the selection. Null for the field's own. */
  readonly selection: string | null
  readonly text: string
  readonly placeholder: string
  readonly chipBackground: string
  readonly chipBorder: string
  readonly chipText: string
  readonly skillBackground: string
  readonly skillBorder: string
  readonly skillText: string
  readonly fileTint: string
}

export const readComposerDocument = (json: string) => {
  const document = JSON.parse(json) as ComposerDocument
  return { ...document, tokens: JSON.parse(document.tokensJson) as ReadonlyArray<TokenPresentation> }
}
