import * as Atom from "effect/reactivity/Atom"
import { computerNamesAtom } from "./computers/environments"
import { environmentCatalog } from "./environmentCatalog"
import { lastContactAtom } from "./lastContact"

const DAY_MS = 86_400_000

/** A computer, and when it was there or told of something, in ISO 8601. */
export interface LastSeen {
  readonly name: string
  readonly at: string
}

interface SharedAge {
  /** Since when something may be missing, in ISO 8601. Null where no computer was ever there. */
  readonly at: string | null
  /** Says which computers were last there long before the others. Blank where there are none. */
  readonly older: string
}

/** How old the data of several computers is. A computer that is no longer used must not make all of it seem months old. */
export const sharedAge = (computers: ReadonlyArray<LastSeen>): SharedAge => {
  const oldestFirst = computers.toSorted((a, b) => Date.parse(a.at) - Date.parse(b.at))
  const newest = oldestFirst.at(-1)
  if (newest === undefined) return { at: null, older: "" }
  const isOlder = ({ at }: LastSeen) => Date.parse(newest.at) - Date.parse(at) > DAY_MS
  const older = oldestFirst.filter(isOlder)
  return {
    at: oldestFirst[older.length]!.at,
    older: older.length === 0 ? "" : `，${older.map(({ name }) => name).join("、")} 的更早`
  }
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
