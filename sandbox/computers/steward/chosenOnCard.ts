import type { VeskoraAssistantDecisionPatch } from "@quarnix/contracts/product/assistantMethods"
import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import type { Computer } from "../computer.ts"
import { Refused } from "../refusal.ts"

type Choice = keyof VeskoraAssistantDecisionPatch

/** What can be chosen on a card before it is approved. On all others nothing can. */
const CHOICES: Readonly<Partial<Record<string, ReadonlyArray<Choice>>>> = {
  note_file: ["projectId"],
  case_facts: ["acceptedFactIds"],
  file_triage: ["triageProjectId", "selectedActionIds"],
  autonomy_grant: ["scope"],
  outbound_message: ["selectedVariantId"]
}

interface Entry {
  readonly id: string
  readonly label: string
}

const entriesOf = ({ payload }: VeskoraAssistantCard, list: string): ReadonlyArray<Entry> =>
  (payload as Record<string, ReadonlyArray<Entry> | undefined>)[list] ?? []

export const optionsOf = ({ options }: VeskoraAssistantCard) => (options ?? []) as ReadonlyArray<Entry>

/** What the entries with these ids are called. Refuses an id that none of them has. */
export const labelsOf = (entries: ReadonlyArray<Entry>, ids: ReadonlyArray<string>): string =>
  ids
    .map((id) => {
      const entry = entries.find((each) => each.id === id)
      if (entry === undefined) throw new Refused("这张卡片上没有这一项。")
      return entry.label
    })
    .join("、")

/** The case with this id. Refuses an id that is not on the computer. */
export const caseOf = ({ orchestration }: Pick<Computer, "orchestration">, projectId: string) => {
  const project = orchestration.projects.get(projectId)
  if (project === undefined) throw new Refused("这台电脑上没有这个案件。")
  return project
}

const SCOPES = [
  { id: "case", label: "只限本案" },
  { id: "global", label: "全部案件" }
]

/**
 * What the lawyer chose, in words for the receipt. Refuses what the card does not offer: a phone that sends another card's
 * choices, or none where there has to be one, must not be told that all went well.
 */
export const chosenOnCard = (
  computer: Pick<Computer, "orchestration">,
  card: VeskoraAssistantCard,
  patch: VeskoraAssistantDecisionPatch = {}
): ReadonlyArray<string> => {
  const offered = CHOICES[card.kind] ?? []
  const sent = Object.keys(patch) as ReadonlyArray<Choice>
  if (sent.some((choice) => !offered.includes(choice))) throw new Refused("这张卡片没有这种选项。")
  if (sent.length < offered.length) throw new Refused("还没有选好。")
  const { acceptedFactIds, scope, selectedActionIds, selectedVariantId } = patch
  const projectId = patch.projectId ?? patch.triageProjectId
  return [
    ...(projectId === undefined ? [] : [`归入「${caseOf(computer, projectId).title}」`]),
    ...(acceptedFactIds === undefined ? [] : [labelsOf(entriesOf(card, "facts"), acceptedFactIds)]),
    ...(selectedActionIds === undefined ? [] : [labelsOf(entriesOf(card, "actions"), selectedActionIds)]),
    ...(selectedVariantId === undefined ? [] : [labelsOf(entriesOf(card, "variants"), [selectedVariantId])]),
    ...(scope === undefined ? [] : [labelsOf(SCOPES, [scope])])
  ]
}
