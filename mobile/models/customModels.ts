import {
  type CustomModelSetting,
  ModelCapabilities,
  type ProviderOptionDescriptor
} from "@quarnix/contracts/providers/providerOptions"
import { fieldsOf, trimmed } from "@quarnix/shared/jsonFields"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"

/** A model that the user has added to an agent's own. */
export interface CustomModel {
  readonly slug: string
  /** The slug, unless the user has given it a name. */
  readonly name: string
  /** Null where nothing is known of its options. */
  readonly capabilities: ModelCapabilities | null
}

const copied = (descriptor: ProviderOptionDescriptor): ProviderOptionDescriptor => {
  if (descriptor.type === "boolean") return { ...descriptor }
  const { options, promptInjectedValues } = descriptor
  return {
    ...descriptor,
    options: [...options],
    ...(promptInjectedValues && { promptInjectedValues: [...promptInjectedValues] })
  }
}

/** Copies a model's options, so that two models never share a list. */
export const createModelCapabilities = ({
  optionDescriptors
}: Required<ModelCapabilities>): Required<ModelCapabilities> => ({
  optionDescriptors: optionDescriptors.map(copied)
})

const readCapabilities = Schema.decodeUnknownOption(ModelCapabilities)

const capabilitiesOf = (stored: unknown): ModelCapabilities | null =>
  Option.match(readCapabilities(stored), {
    onNone: () => null,
    onSome: ({ optionDescriptors = [] }) => createModelCapabilities({ optionDescriptors })
  })

/** The models that can be read from the setting, whoever wrote it. Of two with the same slug, the first counts. */
export const readCustomModelEntries = (setting: unknown): ReadonlyArray<CustomModel> => {
  const models = new Map<string, CustomModel>()
  for (const stored of Array.isArray(setting) ? setting : []) {
    const {
      capabilities,
      name,
      slug: written
    } = typeof stored === "string" ? { slug: stored } : fieldsOf(stored)
    const slug = trimmed(written)
    if (slug === undefined || models.has(slug)) continue
    models.set(slug, { slug, name: trimmed(name) ?? slug, capabilities: capabilitiesOf(capabilities) })
  }
  return [...models.values()]
}

export const toCustomModelSetting = ({ capabilities, name, slug }: CustomModel): CustomModelSetting => {
  const { optionDescriptors = [] } = capabilities ?? {}
  const more = {
    ...(name !== slug && { name }),
    ...(optionDescriptors.length > 0 && { capabilities: createModelCapabilities({ optionDescriptors }) })
  }
  return Object.keys(more).length === 0 ? slug : { slug, ...more }
}
