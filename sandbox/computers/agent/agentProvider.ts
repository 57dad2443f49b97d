import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import { ProviderDriverKind, ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import type {
  ProviderOptionDescriptor,
  ProviderOptionSelection
} from "@quarnix/contracts/providers/providerOptions"
import type { ServerProvider } from "@quarnix/contracts/server/providerStatus"
import { Refused } from "../refusal.ts"

export const AGENT_INSTANCE = ProviderInstanceId.make("veskora")

const skill = (name: string, displayName: string, shortDescription: string) => ({
  name,
  displayName,
  shortDescription,
  path: `/skills/${name}`,
  enabled: true
})

/** The one agent of a computer, with its models. */
export const AGENT: Omit<ServerProvider, "checkedAt"> = {
  instanceId: AGENT_INSTANCE,
  driver: ProviderDriverKind.make("veskora"),
  displayName: "梧岚助理",
  enabled: true,
  installed: true,
  version: "1.4.0",
  status: "ready",
  auth: { status: "authenticated" },
  showInteractionModeToggle: true,
  reportsContextWindow: true,
  supportsConversationRollback: true,
  models: [
    {
      slug: "wulan-pro",
      name: "梧岚 专业版",
      shortName: "专业版",
      isCustom: false,
      isDefault: true,
      capabilities: {
        optionDescriptors: [
          {
            id: "effort",
            label: "思考强度",
            type: "select",
            options: [
              { id: "low", label: "快一些" },
              { id: "medium", label: "适中", isDefault: true },
              { id: "high", label: "想透些" }
            ]
          },
          { id: "webSearch", label: "联网检索", type: "boolean", currentValue: true }
        ]
      }
    },
    { slug: "wulan-fast", name: "梧岚 快速版", shortName: "快速版", isCustom: false, capabilities: null }
  ],
  slashCommands: [],
  skills: [
    skill("contract-review", "合同审查", "逐条核对合同，列出风险和改法"),
    skill("case-search", "类案检索", "找同一法院近三年的类似判决")
  ]
}

const takes = (descriptor: ProviderOptionDescriptor | undefined, { value }: ProviderOptionSelection) =>
  descriptor?.type === "select"
    ? descriptor.options.some(({ id }) => id === value)
    : descriptor?.type === "boolean" && typeof value === "boolean"

/** Those of the agent's models that one computer has. */
export const modelsOf = (slugs?: ReadonlyArray<string>) =>
  AGENT.models.filter(({ slug }) => slugs?.includes(slug) !== false)

/** The name of a chosen model. Refuses one that the agent does not have, and options that the model does not have. */
export const chosenModel = (
  { instanceId, model, options = [] }: ModelSelection,
  slugs?: ReadonlyArray<string>
): string => {
  const known = instanceId === AGENT_INSTANCE && modelsOf(slugs).find(({ slug }) => slug === model)
  if (!known) throw new Refused("这台电脑没有这个模型。")
  const descriptors = known.capabilities?.optionDescriptors ?? []
  const isTaken = (option: ProviderOptionSelection) =>
    takes(
      descriptors.find(({ id }) => id === option.id),
      option
    )
  if (!options.every(isTaken)) throw new Refused("这个模型没有这种选项。")
  return known.name
}
