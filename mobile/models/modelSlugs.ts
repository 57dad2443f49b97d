import { MODEL_SLUG_ALIASES_BY_PROVIDER } from "@quarnix/contracts/providers/modelDefaults"
import { trimmed } from "@quarnix/shared/jsonFields"

/** The slug that the agent uses now, for one that users or older settings may still have. */
export const normalizeModelSlug = (model: unknown, driver: string | null = "codex"): string | null => {
  const slug = trimmed(model)
  if (slug === undefined) return null
  return MODEL_SLUG_ALIASES_BY_PROVIDER.get(driver ?? "")?.get(slug) ?? slug
}

interface SelectableModel {
  readonly slug: string
  readonly name: string
  readonly aliases?: ReadonlyArray<string>
}

/** The slug of the model that is wanted, which may be called by its slug, its name or an older name. */
export const resolveSelectableModel = (
  driver: string | null | undefined,
  wanted: unknown,
  models: ReadonlyArray<SelectableModel>
): string | null => {
  const called = trimmed(wanted)
  if (called === undefined) return null
  const lower = called.toLowerCase()
  const current = normalizeModelSlug(called, driver)
  const found =
    models.find(({ slug }) => slug === called) ??
    models.find(({ name }) => name.toLowerCase() === lower) ??
    models.find(({ aliases = [] }) => aliases.some((alias) => alias.toLowerCase() === lower)) ??
    models.find(({ slug }) => slug === current)
  return found?.slug ?? null
}
