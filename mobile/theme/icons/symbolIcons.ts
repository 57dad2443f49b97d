import { KNOWN_ICONS } from "./knownIcons"
import type { LineIconName } from "./lineIconBodies"

const ANDROID_SYMBOLS = {
  auto_awesome: "sf_sparkles",
  bolt: "sf_bolt.circle",
  build: "sf_material_build",
  chat_bubble: "sf_text.bubble",
  check: "sf_checkmark",
  close: "sf_xmark",
  construction: "sf_square.and.pencil",
  content_copy: "sf_doc.on.doc",
  desktop_windows: "sf_desktopcomputer",
  edit: "sf_pencil",
  error: "sf_exclamationmark.triangle",
  folder: "sf_folder",
  folder_open: "sf_material_folder_open",
  keyboard: "sf_material_keyboard",
  keyboard_arrow_down: "sf_chevron.down",
  keyboard_arrow_up: "sf_chevron.up",
  keyboard_hide: "sf_chevron.down",
  public: "sf_safari",
  remove: "sf_material_remove",
  terminal: "sf_terminal",
  visibility: "sf_eye"
} as const satisfies Readonly<Record<string, LineIconName>>

/** Symbols that the app draws with an icon of one of its own families. */
const IOS_SYMBOLS = {
  "wrench.and.screwdriver": "sf_material_build",
  "doc.text.magnifyingglass": "nav_contract",
  "eye.slash": "nav_redaction",
  "tray.full": "nav_evidence",
  "tray.2": "tool_evidence",
  shield: "tool_redaction",
  "bubble.left.and.bubble.right": "tool_wechat",
  video: "video_extract",
  "person.crop.circle.badge.magnifyingglass": "tool_conflict",
  function: "calculator",
  "building.columns": "nav_evidence",
  "scale.3d": "nav_evidence",
  "book.open": "role_legal_researcher",
  briefcase: "calc_labor",
  "cross.case": "calc_injury",
  car: "calc_traffic",
  house: "calc_marital",
  scalemass: "calc_court",
  percent: "calc_interest",
  "calendar.badge.clock": "calc_deadline",
  "plus.forwardslash.minus": "calc_expression",
  "books.vertical": "nav_skills",
  "person.crop.circle.badge.plus": "nav_leads",
  "yensign.circle": "nav_revenue"
} as const satisfies Readonly<Record<string, LineIconName>>

type SameNamed<Icon> = Icon extends `sf_material_${string}`
  ? never
  : Icon extends `sf_${infer Symbol}`
    ? Symbol
    : never

type IosSymbol = keyof typeof IOS_SYMBOLS | SameNamed<LineIconName>

/** A system symbol by its name on iOS, by its Material name on Android, or both. */
export type SymbolName =
  | IosSymbol
  | { readonly ios?: IosSymbol | undefined; readonly android?: keyof typeof ANDROID_SYMBOLS | undefined }

const own = <Value>(table: Readonly<Record<string, Value>>, name: string | undefined) =>
  name !== undefined && Object.hasOwn(table, name) ? table[name] : undefined

/** Every other iOS symbol has an icon of the same name. Material icons have names of their own kind. */
const sameNamedIcon = (symbol: string | undefined): LineIconName | undefined => {
  const key = `sf_${symbol}`
  return !key.startsWith("sf_material_") && Object.hasOwn(KNOWN_ICONS, key)
    ? (key as LineIconName)
    : undefined
}

/** The icon for a symbol, by its Android name first. Undefined if the app has none. */
export const symbolIcon = (name: SymbolName): LineIconName | undefined => {
  const { ios, android } = typeof name === "string" ? { ios: name, android: undefined } : name
  return own(ANDROID_SYMBOLS, android) ?? own(IOS_SYMBOLS, ios) ?? sameNamedIcon(ios)
}
