import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { decorateCaseEntries } from "./decorateCaseEntries"

const computer = (id: string, label: string, isConnected = true) => ({
  environmentId: EnvironmentId.make(id),
  label,
  fullName: label,
  connectionState: isConnected ? ("connected" as const) : ("offline" as const)
})

const OFFICE = computer("office", "电脑1")
const HOME = computer("home", "电脑2", false)

/** "computer:folder", and what the case is called. */
const entry = (place: string, title = "离婚纠纷") => {
  const colon = place.indexOf(":")
  return {
    environmentId: EnvironmentId.make(place.slice(0, colon)),
    projectId: ProjectId.make(place),
    title,
    threadCount: 1,
    latestActivityAt: null
  }
}

it("says which cases are out of reach", () => {
  const shown = decorateCaseEntries({
    entries: [entry("office:/a"), entry("home:/b")],
    environments: [OFFICE, HOME]
  })
  expect(shown.map(({ offline }) => offline)).toEqual([false, true])
})
