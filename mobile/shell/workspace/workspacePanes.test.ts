import { expect, it } from "vitest"
import { deriveLayout } from "../../frame/workspace/paneGeometry"
import {
  arrangePanes,
  claimAuxiliary,
  FIRST_WISHES,
  type PaneWishes,
  releaseAuxiliary,
  showAuxiliary,
  toggleSidebar
} from "./workspacePanes"

const arranged = (wishes: PaneWishes, pathname = "/threads/e1/t1/files", viewportWidth = 1000) =>
  arrangePanes(wishes, {
    layout: deriveLayout({ width: viewportWidth, height: 900 }),
    pathname,
    viewportWidth
  })

it("brings back a list that the inspector has pushed away, and leaves the inspector closed", () => {
  let wishes = FIRST_WISHES
  const seen = () => {
    const { auxiliaryPaneVisible, primarySidebarVisible } = arranged(wishes).panes
    return [primarySidebarVisible && "list", auxiliaryPaneVisible && "inspector"].filter(Boolean).join()
  }
  const toggled = () => {
    wishes = toggleSidebar(arranged(wishes).panes.primarySidebarSuppressedByAuxiliary)(wishes)
    return seen()
  }
  expect([seen(), toggled(), toggled(), toggled()]).toEqual(["inspector", "list", "", "list"])
})

it("gives the third pane back to the path only when the last screen that claimed it lets go", () => {
  const [old, latest] = [Symbol("old"), Symbol("latest")]
  const claimed = claimAuxiliary("inspector", latest)(claimAuxiliary("supplementary", old)(FIRST_WISHES))
  const roleIn = (wishes: PaneWishes) => arranged(wishes, "/cases/e1/p1").role
  expect(roleIn(releaseAuxiliary(old)(claimed))).toBe("inspector")
  expect(roleIn(releaseAuxiliary(latest)(claimed))).toBe("supplementary")
  // A role that was asked for on top of a claim ends with that claim.
  expect(roleIn(releaseAuxiliary(latest)(showAuxiliary("inspector")(claimed)))).toBe("supplementary")
})

it.each([
  ["/threads/e1/t1/files/view", "inspector"],
  ["/threads/e1/t1", "supplementary"],
  ["/cases/e1/filesystem", "supplementary"]
])("on %s the third pane is an %s", (path, role) => {
  expect(arranged(FIRST_WISHES, path).role).toBe(role)
})
