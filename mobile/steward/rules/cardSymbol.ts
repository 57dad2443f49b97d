import type { SymbolName } from "../../theme/icons/symbolIcons"

/** The first pattern that matches a kind gives its symbol. This also covers newer kinds, which have similar names. */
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
