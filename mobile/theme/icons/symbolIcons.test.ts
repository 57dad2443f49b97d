import { expect, it } from "vitest"
import { knowIcons } from "./knownIcons"
import { LINE_ICON_BODIES } from "./lineIconBodies"
import { symbolIcon, type SymbolName } from "./symbolIcons"

knowIcons(LINE_ICON_BODIES)

// The symbols that screens use. A name that drops out of the icon table would leave a hole in one of them.
const NAMES = `
  arrow.branch arrow.clockwise arrow.down.circle arrow.right.circle arrow.triangle.branch arrow.triangle.pull
  square.3.layers.3d arrow.turn.left.up arrow.up arrow.up.circle arrow.up.left.and.arrow.down.right
  arrow.down.right.and.arrow.up.left arrow.up.right arrow.up.right.circle arrow.uturn.backward alarm hourglass
  phone location icloud.and.arrow.down note.text wifi.exclamationmark arrow.triangle.2.circlepath tray
  doc.text.legal iphone arrow.right pencil.line message cpu.chip doc.plain briefcase.case folder.open
  arrow.up.right.square archivebox archivebox.fill bell.badge bubble.left bolt.circle bolt.horizontal.circle
  brain camera chart.bar.xaxis checkmark checkmark.circle checkmark.circle.fill clock ticket cloud cube
  chevron.down chevron.left chevron.left.forwardslash.chevron.right chevron.right chevron.up desktopcomputer
  doc.on.doc doc.text ellipsis moon ellipsis.circle exclamationmark.triangle eye folder folder.badge.plus
  folder.fill gearshape hand.raised info.circle internaldrive laptopcomputer link list.bullet line.3.horizontal
  line.3.horizontal.decrease line.3.horizontal.decrease.circle line.3.horizontal.decrease.circle.fill macmini
  macstudio magnifyingglass mic paintbrush person.crop.circle photo pin pin.slash play plus qrcode.viewfinder
  questionmark.bubble point.3.connected.trianglepath.dotted point.topleft.down.curvedto.point.bottomright.up
  safari server.rack sidebar.left sidebar.right slider.horizontal.3 square.and.arrow.up point.3.connected
  square.and.pencil square.grid.2x2 square.split.2x1 sun.max stop.fill terminal text.bubble text.word.spacing
  textformat.size textformat.size.larger textformat.size.smaller tray.and.arrow.up trash wifi.slash xmark
  xmark.circle.fill pencil sparkles checklist wand.and.stars doc.badge.plus calendar person list.bullet.rectangle
  person.2 book globe text.viewfinder puzzlepiece paperclip`
  .trim()
  .split(/\s+/)

it("has an icon for every symbol that a screen names", () => {
  expect(NAMES).toHaveLength(129)
  expect(NAMES.filter((name) => symbolIcon(name as SymbolName) !== `sf_${name}`)).toEqual([])
})

it.each([
  ["both names", { ios: "sparkles", android: "auto_awesome" }, "sf_sparkles"],
  ["the Android name first", { ios: "folder.fill", android: "folder_open" }, "sf_material_folder_open"],
  ["an Android name without an icon", { ios: "folder.fill", android: "snippet_folder" }, "sf_folder.fill"],
  ["a symbol of one of the app's families", "building.columns", "nav_evidence"],
  ["neither name", { ios: "tortoise", android: "pets" }, undefined],
  ["a Material name given as a symbol", "material_build", undefined],
  ["a name that every object has", { ios: "constructor", android: "toString" }, undefined]
] as const)("%s", (_, name, icon) => {
  expect(symbolIcon(name as SymbolName)).toBe(icon)
})
