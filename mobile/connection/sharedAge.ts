import * as Atom from "effect/reactivity/Atom"
import { computerNamesAtom } from "./computers/environments"
import { environmentCatalog } from "./environmentCatalog"
import { lastContactAtom } from "./lastContact"

const DAY_MS = 86_400_000

interface SharedAge {
  /** Since when something may be missing, in ISO 8601. Null where no computer was ever there. */
  readonly at: string | null
  /** Says which computers were last there long before the others. Blank where there are none. */
  readonly older: string
}

/** How old it is what several computers say together. One that is no longer used must not make all of it seem months old. */
export const sharedAge = (
  contacts: ReadonlyArray<{ readonly name: string; readonly at: string }>
): SharedAge => {
  const newest = Math.max(...contacts.map(({ at }) => Date.parse(at)))
  const isOlder = ({ at }: { readonly at: string }) => newest - Date.parse(at) > DAY_MS
  const [at = null] = contacts
    .filter((contact) => !isOlder(contact))
    .map((contact) => contact.at)
    .toSorted()
  const older = contacts.filter(isOlder).map(({ name }) => name)
  return { at, older: older.length === 0 ? "" : `，${older.join("、")} 的更早` }
}

export const sharedAgeAtom = Atom.make((get) => {
  const names = get(computerNamesAtom)
  return sharedAge(
    [...get(environmentCatalog.catalogValueAtom).entries.keys()].flatMap((environmentId) => {
      const at = get(lastContactAtom(environmentId))
      return at === null ? [] : [{ name: names.get(environmentId) ?? "电脑", at }]
    })
  )
}).pipe(Atom.withLabel("mobile:shared-age"))
