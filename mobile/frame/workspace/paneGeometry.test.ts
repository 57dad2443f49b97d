import { describe, expect, it } from "vitest"
import { constrainAuxiliaryPaneWidth, deriveLayout, deriveWorkspacePaneLayout } from "./paneGeometry"

describe("the split workspace", () => {
  it.each([
    [720, 600, 0, 280],
    [719, 600, 0, null],
    [720, 599, 0, null],
    [876, 900, 0, 280],
    [877, 900, 0, 281],
    [1185, 900, 0, 379],
    [1400, 900, 63, 380],
    [1400, 900, 64, null]
  ])("%i × %i with a margin of %i has a list %s wide", (width, height, left, listPaneWidth) => {
    const layout = deriveLayout({ width, height, insets: { left, right: 0 } })
    expect(layout).toMatchObject({ listPaneWidth, usesSplitView: listPaneWidth !== null })
  })
})

const panesIn = (
  viewportWidth: number,
  auxiliaryPaneRole: "inspector" | "supplementary",
  wishes: { readonly sidebar?: boolean; readonly width?: number } = {}
) => {
  const panes = deriveWorkspacePaneLayout({
    layout: deriveLayout({ width: viewportWidth, height: 900 }),
    viewportWidth,
    primarySidebarPreferredVisible: wishes.sidebar ?? true,
    auxiliaryPanePreferredVisible: true,
    auxiliaryPaneRole,
    auxiliaryPanePreferredWidth: wishes.width
  })
  return [panes.primarySidebarVisible, panes.contentPaneWidth, panes.auxiliaryPaneWidth]
}

describe("a third pane", () => {
  it.each([
    [700, "inspector", {}, [false, 700, null]],
    [720, "inspector", {}, [true, 440, null]],
    [819, "inspector", { sidebar: false }, [false, 819, null]],
    [820, "inspector", {}, [false, 820, 260]],
    [1000, "inspector", {}, [false, 1000, 260]],
    [1199, "inspector", {}, [false, 1199, 260]],
    [1200, "inspector", {}, [true, 820, 260]],
    [1200, "inspector", { width: 1000 }, [true, 820, 260]],
    [1600, "inspector", { width: 1000 }, [true, 1220, 480]],
    [1600, "inspector", {}, [true, 1220, 320]],
    [1339, "supplementary", {}, [true, 959, null]],
    [1366, "supplementary", {}, [true, 986, 276]],
    [1000, "supplementary", { sidebar: false }, [false, 1000, 280]]
  ] as const)("in a window of %i, as %s with %o", (width, role, wishes, expected) => {
    expect(panesIn(width, role, wishes)).toEqual(expected)
  })

  it.each([
    [300.5, 1200, 301],
    [100, 1200, 260],
    [Number.NaN, 1200, 260],
    [400, Number.NaN, 260],
    [900, 980, 420]
  ])("wished %d wide beside %d is %i wide", (preferredWidth, availableWidth, expected) => {
    expect(constrainAuxiliaryPaneWidth({ preferredWidth, availableWidth })).toBe(expected)
  })
})
