// A pleading as a sheet of paper shows it: what its markdown says, in the order and by the layout that courts expect.

export interface PaperStyle {
  readonly bold?: true
  readonly italic?: true
  readonly strike?: true
  readonly code?: true
}

/** A stretch of text in one style. The next one always has another style. */
export interface PaperRun extends PaperStyle {
  readonly text: string
}

export type PaperRuns = ReadonlyArray<PaperRun>

export interface PaperTableRow {
  readonly header: boolean
  /** A cell without text keeps its place. */
  readonly cells: ReadonlyArray<PaperRuns>
}

/** The key identifies a block on the sheet: for search hits, for presses and for scrolling to it. */
export type PaperBlock = { readonly key: string } & (
  | { readonly kind: "title" | "quote" | "code"; readonly runs: PaperRuns }
  | { readonly kind: "heading"; readonly level: number; readonly runs: PaperRuns }
  | ({ readonly kind: "paragraph"; readonly runs: PaperRuns } & ParagraphLayout)
  | {
      readonly kind: "item"
      /** The number or bullet of the item. Empty for the item's further paragraphs. */
      readonly marker: string
      /** How many lists the item's own list lies in. */
      readonly depth: number
      readonly runs: PaperRuns
    }
  | { readonly kind: "table"; readonly rows: ReadonlyArray<PaperTableRow> }
  | { readonly kind: "rule" }
)

export interface ParagraphLayout {
  /** True if the first line is indented by two characters, as in the text of a pleading. */
  readonly indent: boolean
  readonly align: "left" | "right"
}
