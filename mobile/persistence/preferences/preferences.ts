import { trimmed } from "@quarnix/shared/jsonFields"
/** All that the user chose, as it is stored. Each feature reads its own part, by its own rules. */
export type MobilePreferences = Readonly<Record<string, unknown>>

/** A field without a value removes what is stored. */
export type MobilePreferencesPatch = MobilePreferences

/** Checks a stored value. Undefined for one that today's app cannot use. */
export type Reading<A> = (value: unknown) => A | undefined

export type Readings = Readonly<Record<string, Reading<unknown>>>

/** An absent field was never chosen, and its reader supplies the default. */
export type Chosen<Fields extends Readings> = {
  readonly [Field in keyof Fields]?: Exclude<ReturnType<Fields[Field]>, undefined>
}

export type ChosenPatch<Fields extends Readings> = {
  readonly [Field in keyof Fields]?: ReturnType<Fields[Field]> | undefined
}

/** What one feature remembers of the user's choices. */
export interface PreferenceGroup<Fields extends Readings> {
  /** The group's fields in a stored record that today's app can use. The same object until one of them changes. */
  readonly of: (stored: MobilePreferences) => Chosen<Fields>
}

/** Defines the preferences of one feature. All features share one stored record, in which the fields have these names. */
export const definePreferences = <const Fields extends Readings>(fields: Fields): PreferenceGroup<Fields> => {
  let last: { readonly stored: MobilePreferences; readonly chosen: Chosen<Fields> } | undefined
  const choose = (stored: MobilePreferences) => {
    const chosen: Record<string, unknown> = {}
    for (const [field, read] of Object.entries(fields)) {
      const value = Object.hasOwn(stored, field) ? read(stored[field]) : undefined
      if (value !== undefined) chosen[field] = value
    }
    return chosen as Chosen<Fields>
  }
  return {
    of: (stored) => {
      const known = last
      if (
        known !== undefined &&
        Object.keys(fields).every((field) => known.stored[field] === stored[field])
      ) {
        return known.chosen
      }
      last = { stored, chosen: choose(stored) }
      return last.chosen
    }
  }
}

export const boolean: Reading<boolean> = (value) => (typeof value === "boolean" ? value : undefined)
export const number: Reading<number> = (value) => (typeof value === "number" ? value : undefined)
export const text: Reading<string> = trimmed
/** The texts of a list that are not blank, each once. */
export const texts: Reading<ReadonlyArray<string>> = (value) =>
  Array.isArray(value) ? [...new Set(value.flatMap((entry) => text(entry) ?? []))] : undefined
export const oneOf =
  <const A extends string>(...values: ReadonlyArray<A>): Reading<A> =>
  (value) =>
    values.find((known) => known === value)
