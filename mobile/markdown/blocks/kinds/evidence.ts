import { type BlockRules, bold, fromJson, optional } from "../blockRules"
import { complete, items, type Placed, text, words } from "../fields"

export interface EvidenceItem extends Placed {
  readonly name: string
  /** Original, copy, witness and the like. */
  readonly form: string | null
  readonly purpose: string | null
  /** What the other side says about the evidence. */
  readonly status: string | null
  readonly note: string | null
}

export interface EvidenceBlock {
  readonly kind: "evidence"
  readonly items: ReadonlyArray<EvidenceItem>
}

export const evidence: BlockRules<EvidenceBlock> = {
  parse: fromJson((body) => {
    const pieces = items(body.items, ["name"], ({ form, name, note, purpose, status }) =>
      complete(
        { name: text(name) },
        { form: words(form) || null, purpose: text(purpose), status: words(status) || null, note: text(note) }
      )
    )
    return pieces && { kind: "evidence", items: pieces }
  }),
  flatText: (block) =>
    block.items
      .map(
        ({ form, name, note, purpose, status }) =>
          bold(name) +
          optional("（", form, "）") +
          optional("\n- 证明目的：", purpose) +
          optional("\n- 质证状态：", status) +
          optional("\n- 备注：", note)
      )
      .join("\n\n")
}
