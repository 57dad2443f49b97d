import type { SymbolName } from "../../theme/icons/symbolIcons"

/** The first that fits the name of the kind: newer kinds are named like those that they are akin to. */
const SYMBOLS: ReadonlyArray<readonly [kind: RegExp, symbol: SymbolName]> = [
  [/schedule|hearing/, "calendar"],
  [/deadline|reminder|statute/, "clock"],
  [/^outbound_message$/, "bubble.left"],
  [/fee|invoice|billing/, "yensign.circle"],
  [/conflict/, "exclamationmark.triangle"],
  [/^local_fs_trash$/, "trash"],
  [/^computer_act$/, "desktopcomputer"],
  [/note_file|case_create|file_triage|local_fs_write/, "folder"],
  [/case_facts|document|evidence/, "doc.text"],
  [/^autonomy_grant$/, "slider.horizontal.3"],
  [/task|routine/, "checklist"]
]

export const cardSymbol = (kind: string): SymbolName =>
  SYMBOLS.find(([each]) => each.test(kind))?.[1] ?? "sparkles"
