/**
 * Turns the drawings that the app uses into mobile/theme/icons/lineIconBodies.ts. Run it after a
 * change of the table below:
 *
 *     npx node scripts/drawLineIcons.ts
 *
 * The drawings are the free set of Hugeicons (MIT; its notice stands in mobile/theme/icons/LICENSE).
 * The set has thousands, so it is fetched for this run only and is no dependency of the app.
 */
import { copyFileSync, writeFileSync } from "node:fs"
import { join } from "node:path"
import { pathToFileURL } from "node:url"
import { runPackage } from "./runProgram.ts"
import { withPackages } from "./withPackages.ts"

const ICON_SET = "@hugeicons/core-free-icons@4.4.0"
const THEME_ICONS = join(import.meta.dirname, "../mobile/theme/icons")

/** The app's key, and the drawing of the set that it shows. */
const DRAWINGS: Record<string, string> = {
  sf_alarm: "AlarmClock",
  sf_archivebox: "Archive",
  "sf_arrow.branch": "GitFork",
  "sf_arrow.clockwise": "Refresh",
  "sf_arrow.down": "ArrowDown02",
  "sf_arrow.down.circle": "CircleArrowDown02",
  "sf_arrow.down.right.and.arrow.up.left": "ArrowShrink02",
  "sf_arrow.right": "ArrowRight02",
  "sf_arrow.right.circle": "CircleArrowRight02",
  "sf_arrow.triangle.2.circlepath": "RefreshCw",
  "sf_arrow.triangle.branch": "GitBranch",
  "sf_arrow.triangle.pull": "GitPullRequest",
  "sf_arrow.turn.left.up": "CornerLeftUp",
  "sf_arrow.up": "ArrowUp02",
  "sf_arrow.up.circle": "CircleArrowUp02",
  "sf_arrow.up.left.and.arrow.down.right": "ArrowExpand02",
  "sf_arrow.up.right": "ArrowUpRight01",
  "sf_arrow.up.right.circle": "CircleArrowUpRight",
  "sf_arrow.up.right.square": "SquareArrowUpRight",
  "sf_arrow.uturn.backward": "ArrowTurnBackward",
  "sf_bell.badge": "BellDot",
  "sf_bolt.horizontal.circle": "ActivityCircle",
  sf_book: "Book02",
  sf_brain: "Brain02",
  "sf_briefcase.case": "Briefcase01",
  "sf_bubble.left": "BubbleChat",
  sf_calendar: "Calendar03",
  sf_camera: "Camera01",
  "sf_chart.bar.xaxis": "ChartHistogram",
  sf_checklist: "CheckList",
  sf_checkmark: "Tick02",
  "sf_checkmark.circle": "CheckmarkCircle02",
  "sf_chevron.down": "ArrowDown01",
  "sf_chevron.left": "ArrowLeft01",
  "sf_chevron.left.forwardslash.chevron.right": "SourceCode",
  "sf_chevron.right": "ArrowRight01",
  "sf_chevron.up": "ArrowUp01",
  sf_clock: "Clock01",
  sf_cloud: "Cloud",
  "sf_cpu.chip": "Cpu",
  sf_cube: "Cube",
  sf_desktopcomputer: "Computer",
  "sf_doc.badge.plus": "FileAdd",
  "sf_doc.on.doc": "Copy01",
  "sf_doc.plain": "FileEmpty02",
  "sf_doc.text": "File02",
  "sf_doc.text.legal": "LegalDocument01",
  sf_ellipsis: "MoreHorizontal",
  "sf_ellipsis.circle": "CircleEllipsis",
  "sf_exclamationmark.triangle": "Alert02",
  sf_eye: "View",
  sf_folder: "Folder01",
  "sf_folder.badge.plus": "FolderAdd",
  "sf_folder.open": "FolderOpen",
  sf_gearshape: "Settings01",
  sf_globe: "Globe02",
  "sf_hand.raised": "Hand",
  sf_hourglass: "Hourglass",
  "sf_icloud.and.arrow.down": "CloudDownload",
  "sf_info.circle": "InformationCircle",
  sf_internaldrive: "HardDrive",
  sf_iphone: "SmartPhone01",
  sf_laptopcomputer: "Laptop",
  "sf_line.3.horizontal": "Menu01",
  "sf_line.3.horizontal.decrease": "ListFilter",
  sf_link: "Link01",
  "sf_list.bullet": "LeftToRightListBullet",
  sf_location: "Location01",
  sf_macmini: "HardDrive",
  sf_macstudio: "PcCase",
  sf_magnifyingglass: "Search01",
  sf_material_build: "Wrench01",
  sf_material_folder_open: "FolderOpen",
  sf_material_remove: "MinusSign",
  sf_message: "Message01",
  sf_mic: "Mic01",
  sf_moon: "Moon02",
  "sf_note.text": "Note01",
  sf_paintbrush: "PaintBrush01",
  sf_paperclip: "Attachment01",
  sf_pencil: "PencilEdit01",
  "sf_pencil.line": "PencilLine",
  sf_person: "User",
  "sf_person.2": "UserMultiple",
  "sf_person.crop.circle": "UserCircle",
  sf_phone: "Call",
  sf_photo: "Image01",
  sf_pin: "Pin",
  "sf_pin.slash": "PinOff",
  sf_play: "Play",
  sf_plus: "PlusSign",
  "sf_point.3.connected": "Share08",
  "sf_point.3.connected.trianglepath.dotted": "ChartRelationship",
  "sf_point.topleft.down.curvedto.point.bottomright.up": "Route01",
  sf_puzzlepiece: "Puzzle",
  "sf_qrcode.viewfinder": "QrCodeScan",
  "sf_questionmark.bubble": "BubbleChatQuestion",
  sf_safari: "DiscoverCircle",
  "sf_server.rack": "ServerStack01",
  "sf_sidebar.left": "SidebarLeft",
  "sf_sidebar.right": "SidebarRight",
  "sf_slider.horizontal.3": "SlidersHorizontal",
  sf_sparkles: "Sparkles",
  "sf_square.3.layers.3d": "Layers01",
  "sf_square.and.arrow.up": "Share03",
  "sf_square.and.pencil": "PencilEdit02",
  "sf_square.grid.2x2": "GridView",
  "sf_square.split.2x1": "LayoutTwoColumn",
  "sf_sun.max": "Sun03",
  sf_terminal: "ComputerTerminal01",
  "sf_text.bubble": "Comment01",
  "sf_text.viewfinder": "ScanText",
  "sf_text.word.spacing": "TextTracking",
  "sf_textformat.size": "TextFont",
  "sf_textformat.size.larger": "AArrowUp",
  "sf_textformat.size.smaller": "AArrowDown",
  sf_ticket: "Ticket01",
  sf_trash: "Delete02",
  sf_tray: "Inbox",
  "sf_tray.and.arrow.up": "InboxUpload",
  "sf_wand.and.stars": "MagicWand01",
  "sf_wifi.exclamationmark": "WifiError01",
  "sf_wifi.slash": "WifiOff01",
  sf_xmark: "Cancel01",
  nav_board: "Kanban",
  nav_calendar: "Calendar03",
  nav_case: "Briefcase01",
  nav_chat: "BubbleChat",
  nav_contract: "FileSearch",
  nav_evidence: "JusticeScale01",
  nav_files: "Folder01",
  nav_leads: "UserAdd01",
  nav_new_case_chat: "BubbleChatAdd",
  nav_new_chat: "PencilEdit02",
  nav_redaction: "ViewOffSlash",
  nav_revenue: "YenCircle",
  nav_skills: "Books01",
  nav_trash: "Delete02",
  role: "UserSquare",
  role_case_steward: "Briefcase02",
  role_coordinator: "HierarchySquare01",
  role_drafter: "QuillWrite01",
  role_evidence_analyst: "FingerPrint",
  role_legal_researcher: "BookOpen01",
  role_reviewer: "TaskDone01",
  role_trial_support: "CourtHouse",
  calc_court: "Gavel",
  calc_deadline: "CalendarClock",
  calc_expression: "PlusMinus01",
  calc_injury: "FirstAidKit",
  calc_interest: "Percent",
  calc_labor: "Briefcase03",
  calc_marital: "HouseHeart",
  calc_traffic: "Car01",
  tool_conflict: "UserSearch01",
  tool_evidence: "Archive03",
  tool_redaction: "Shield01",
  tool_wechat: "MessageMultiple01",
  block_calendar_add: "CalendarAdd01",
  block_save: "FloppyDisk",
  block_verify: "SecurityCheck",
  activity_thought: "Idea01",
  activity_web: "GlobalSearch",
  add: "PlusSign",
  attach: "Attachment01",
  calculator: "Calculator",
  casework: "Briefcase01",
  context: "Layers01",
  image_extract: "ScanImage",
  model_add: "CpuCharge",
  plugin: "Puzzle",
  plugin_manage: "Plug01",
  search: "Search01",
  settings: "Settings01",
  skill: "MagicWand01",
  transcribe: "AudioWave01",
  video_extract: "Video01"
}

/** The icons on the first picture of the app, which is drawn before the others are loaded. */
const FIRST_ICONS = [
  "calc_labor",
  "sf_alarm",
  "sf_arrow.up.right",
  "sf_bubble.left",
  "sf_chevron.left",
  "sf_chevron.right",
  "sf_folder",
  "sf_hourglass",
  "sf_magnifyingglass",
  "sf_material_build",
  "sf_plus",
  "sf_square.grid.2x2"
]

interface Shape {
  readonly kind: "stroke" | "fill" | "ring"
  readonly args: ReadonlyArray<string | number>
}

const stroke = (d: string): Shape => ({ kind: "stroke", args: [d] })
const fill = (d: string): Shape => ({ kind: "fill", args: [d] })
const ring = (cx: number, cy: number, r: number): Shape => ({ kind: "ring", args: [cx, cy, r] })

/** All lines of an icon are one path: screens draw hundreds of them, and each element costs. */
const withLinesInOne = (shapes: ReadonlyArray<Shape>): ReadonlyArray<Shape> => {
  const lines = shapes.filter(({ kind }) => kind === "stroke").flatMap(({ args }) => args)
  const others = shapes.filter(({ kind }) => kind !== "stroke")
  return lines.length === 0 ? others : [...others, stroke(lines.join(""))]
}

const written = ({ args, kind }: Shape): string =>
  `${kind}(${args.map((value) => JSON.stringify(value)).join(", ")})`

// A hole in a filled shape is a shape that runs the other way round.
const DISC = "M22 12A10 10 0 1 1 2 12A10 10 0 1 1 22 12Z"
const slot = (x1: number, x2: number, y: number) =>
  `M${x2} ${y - 0.75}H${x1}A.75 .75 0 0 0 ${x1} ${y + 0.75}H${x2}A.75 .75 0 0 0 ${x2} ${y - 0.75}Z`

/** What the set lacks in its free style: the filled icons, and four that it draws otherwise. */
const OWN_DRAWINGS: Record<string, ReadonlyArray<Shape>> = {
  "sf_archivebox.fill": [
    fill("M4 3H20A2 2 0 0 1 22 5V6A2 2 0 0 1 20 8H4A2 2 0 0 1 2 6V5A2 2 0 0 1 4 3Z"),
    fill(
      `M3.6 9.5H20.4L19.9 15.5C19.7 18.1 19.6 19.4 18.8 20.2C17.9 21 16.6 21 13.9 21H10.1C7.4 21 6.1 21 5.2 20.2C4.4 19.4 4.3 18.1 4.1 15.5Z${slot(10, 14, 13)}`
    )
  ],
  "sf_bolt.circle": [ring(12, 12, 10), stroke("M12.8 7L9 12.6H12L11.2 17L15 11.4H12L12.8 7Z")],
  "sf_checkmark.circle.fill": [
    fill(
      `${DISC}M8.53 11.97A.75 .75 0 0 0 7.47 13.03L9.97 15.53A.75 .75 0 0 0 11.03 15.53L16.53 10.03A.75 .75 0 0 0 15.47 8.97L10.5 13.94Z`
    )
  ],
  "sf_folder.fill": [
    fill(
      "M2 7A4 4 0 0 1 6 3H8.6A3 3 0 0 1 11 4.2L12 5.5A1.3 1.3 0 0 0 13 6H18A4 4 0 0 1 22 10V17A4 4 0 0 1 18 21H6A4 4 0 0 1 2 17Z"
    )
  ],
  "sf_line.3.horizontal.decrease.circle": [ring(12, 12, 10), stroke("M7 9H17M8.5 12.5H15.5M10.5 16H13.5")],
  "sf_line.3.horizontal.decrease.circle.fill": [
    fill(`${DISC}${slot(7, 17, 9)}${slot(8.5, 15.5, 12.5)}${slot(10.5, 13.5, 16)}`)
  ],
  "sf_list.bullet.rectangle": [
    stroke("M6 4H18A4 4 0 0 1 22 8V16A4 4 0 0 1 18 20H6A4 4 0 0 1 2 16V8A4 4 0 0 1 6 4Z"),
    stroke("M6.5 9H6.51M6.5 12H6.51M6.5 15H6.51M10 9H17.5M10 12H17.5M10 15H17.5")
  ],
  sf_material_keyboard: [
    stroke("M5 5H19A3 3 0 0 1 22 8V16A3 3 0 0 1 19 19H5A3 3 0 0 1 2 16V8A3 3 0 0 1 5 5Z"),
    stroke(
      "M6 9H6.01M10 9H10.01M14 9H14.01M18 9H18.01M6 12H6.01M10 12H10.01M14 12H14.01M18 12H18.01M8.5 15.5H15.5"
    )
  ],
  "sf_stop.fill": [fill("M8 5H16A3 3 0 0 1 19 8V16A3 3 0 0 1 16 19H8A3 3 0 0 1 5 16V8A3 3 0 0 1 8 5Z")],
  "sf_xmark.circle.fill": [
    fill(
      `${DISC}M12 10.94L9.53 8.47A.75 .75 0 0 0 8.47 9.53L10.94 12L8.47 14.47A.75 .75 0 0 0 9.53 15.53L12 13.06L14.47 15.53A.75 .75 0 0 0 15.53 14.47L13.06 12L15.53 9.53A.75 .75 0 0 0 14.47 8.47Z`
    )
  ]
}

type SetElement = readonly [shape: string, attributes: Record<string, string>]

const hundredths = (path: string) =>
  path.replace(/\d+\.\d+/g, (number) => `${Number(Number(number).toFixed(2))}`)

/** The set's own caps and joins vary a little; the app draws all of them round. */
const elementOfSet = ([shape, attributes]: SetElement): Shape => {
  const { cx, cy, d, r } = attributes
  if (shape === "path" && d !== undefined) {
    return attributes["fill"] === "currentColor" ? fill(hundredths(d)) : stroke(hundredths(d))
  }
  if (shape === "circle" && attributes["fill"] !== "currentColor")
    return ring(Number(cx), Number(cy), Number(r))
  throw new Error(`The app cannot draw this element yet: ${shape} ${JSON.stringify(attributes)}`)
}

await withPackages([ICON_SET], async (folder) => {
  const set = join(folder, "@hugeicons/core-free-icons")
  const bodies = { ...OWN_DRAWINGS }
  for (const [key, drawing] of Object.entries(DRAWINGS)) {
    const file = join(set, "dist/esm", `${drawing}Icon.js`)
    const elements: ReadonlyArray<SetElement> = (await import(pathToFileURL(file).href)).default
    bodies[key] = elements.map(elementOfSet)
  }

  copyFileSync(join(set, "LICENSE.md"), join(THEME_ICONS, "LICENSE"))
  const drawn = (keys: ReadonlyArray<string>) =>
    keys
      .map((key) => `  ${JSON.stringify(key)}: icon(${withLinesInOne(bodies[key]!).map(written).join(", ")})`)
      .join(",\n")
  const head = `// Written by scripts/drawLineIcons.ts, where an icon is changed or added.
// Most drawings are Hugeicons, MIT licence: see LICENSE beside this file.`
  const [first, all] = ["firstIconBodies.ts", "lineIconBodies.ts"].map((name) => join(THEME_ICONS, name))
  writeFileSync(
    first!,
    `${head}
import { icon, stroke } from "./iconShapes"

export const FIRST_ICON_BODIES = {
${drawn(FIRST_ICONS)}
}
`
  )
  const others = Object.keys(bodies).filter((key) => !FIRST_ICONS.includes(key))
  writeFileSync(
    all!,
    `${head}
import { FIRST_ICON_BODIES } from "./firstIconBodies"
import { fill, icon, ring, stroke } from "./iconShapes"

export const LINE_ICON_BODIES = {
  ...FIRST_ICON_BODIES,
${drawn(others.toSorted())}
}

export type LineIconName = keyof typeof LINE_ICON_BODIES
`
  )
  await runPackage("oxfmt/bin/oxfmt", [first!, all!])
})
