import { VeskoraCaseParties } from "@quarnix/contracts/product/caseMethods"
import * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import * as Schema from "effect/Schema"
import { environmentCatalog } from "../../connection/environmentCatalog"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { caseEntryKey } from "../../docket/caseListEntries"
import { storedCaseOverview } from "../../mailbox/records/syncedRecords"
import { MobileDatabase } from "../../persistence/database/MobileDatabase"

/** The part of a stored overview that is needed here. Checking a thousand whole ones would take noticeable time. */
const Stored = Schema.Struct({
  snapshot: Schema.Struct({
    projectId: Schema.String,
    parties: VeskoraCaseParties
  })
})

const decodeStored = Schema.decodeUnknownOption(Stored)

const [BEFORE, AFTER] = ['["case-detail",', '"overview"]']

/** Computers publish many overviews at once. The parties are read again only after the last of them. */
const SETTLING = "100 millis"

/** The names of the parties by the keys of their cases, from the overviews that the phone has stored. */
export const knownPartiesAtom = connectionAtomRuntime
  .atom((get) => {
    get(storedCaseOverview.savesAtom)
    return Effect.gen(function* () {
      yield* Effect.sleep(SETTLING)
      const database = yield* MobileDatabase
      const parties = new Map<string, string>()
      for (const environmentId of get(environmentCatalog.catalogValueAtom).entries.keys()) {
        const rows = yield* database.loadCacheList(environmentId, "case-list", BEFORE, AFTER)
        for (const row of JSON.parse(rows) as ReadonlyArray<unknown>) {
          const stored = decodeStored(row)
          if (stored._tag === "None") continue
          const { parties: named, projectId } = stored.value.snapshot
          const names = [named.mine, named.opposing].filter(Boolean).join(" ")
          parties.set(caseEntryKey({ environmentId, projectId }), names)
        }
      }
      return parties as ReadonlyMap<string, string>
    })
  })
  .pipe(Atom.setIdleTTL(0), Atom.withLabel("mobile:known-parties"))
