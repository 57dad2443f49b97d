import { type BlockRules, bold, fromJson, optional } from "../blockRules"
import { complete, items, type Placed, text, words } from "../fields"
import { TONE_SUFFIX } from "../tones"

export interface StepItem extends Placed {
  readonly title: string
  readonly detail: string | null
  /** The deadline in the agent's words, such as "收到判决书之日起十五日内". */
  readonly deadline: string | null
  readonly done: boolean
}

export interface StepsBlock {
  readonly kind: "steps"
  readonly title: string | null
  readonly items: ReadonlyArray<StepItem>
}

export const steps: BlockRules<StepsBlock> = {
  parse: fromJson((body) => {
    const procedure = items(body.items, ["title"], ({ deadline, detail, done, title }) =>
      complete(
        { title: text(title) },
        { detail: text(detail), deadline: text(deadline), done: done === true }
      )
    )
    return procedure && { kind: "steps", title: words(body.title) || null, items: procedure }
  }),
  flatText: ({ items: procedure, title: heading }) =>
    [
      bold(heading ?? "程序步骤"),
      ...procedure.map(
        ({ deadline, detail, done, title }, index) =>
          `${index + 1}. ${bold(title)}${optional("（期限：", deadline, "）")}${optional("：", detail)}${TONE_SUFFIX[done ? "done" : "default"]}`
      )
    ].join("\n")
}
