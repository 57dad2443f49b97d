import { hasTrailingPathSeparator, separatorOf } from "@quarnix/client-runtime/state/projects/projectPaths"
import type { JsonObject } from "@quarnix/shared/jsonFields"
import type { CardKind, CardReading, CardRow } from "../cardView"
import { labelIn } from "../labels"
import { entriesOf, joined, numberOf, textOf, textsOf } from "../payload"
import { countTile, listBody, row, rowsBody } from "../rows"

// What the steward does with files and programs on the computer.

const folderRow = (payload: JsonObject) =>
  row("文件夹", textOf(payload["folderBread"], payload["folderLabel"]))

const OPERATIONS = { rename: "改名", mkdir: "新建夹", write_text: "新建文" }

/** An operation that this app does not know is shown too: the lawyer must see all that is being allowed. */
const operationRow = (entry: JsonObject): ReadonlyArray<CardRow> => {
  const operation = textOf(entry["op"])
  const content = textOf(entry["content"])
  const length = [...content].length
  const path = textOf(entry["path"])
  const what = joined([textOf(entry["from"]), textOf(entry["to"])], " → ")
  const size = path === "" || length === 0 ? "" : `（${length} 字）`
  return row(
    labelIn(OPERATIONS, operation) ?? textOf(operation, "操作"),
    `${textOf(what, path)}${size}`,
    content === "" ? {} : { detail: content }
  )
}

const readWrite = ({ payload }: CardReading) => {
  const operations = entriesOf(payload["ops"])
  return {
    body: listBody(
      [...folderRow(payload), ...row("说明", textOf(payload["summary"]))],
      operations.map(operationRow),
      "项调整"
    ),
    note: "仅整理电脑上已授权文件夹，纯本机处理、支持撤销",
    receiptTile: countTile("文件", operations.length, "blue")
  }
}

const KILOBYTE = 1024
const MEGABYTE = 1_048_576

const formatSize = (bytes: number): string => {
  if (bytes >= MEGABYTE) return `${(bytes / MEGABYTE).toFixed(1)} MB`
  if (bytes >= KILOBYTE) return `${Math.round(bytes / KILOBYTE)} KB`
  return `${Math.max(0, Math.round(bytes))} B`
}

const readTrash = ({ payload }: CardReading) => {
  const items = entriesOf(payload["items"])
  const total = numberOf(payload["totalBytes"])
  const sum = joined(
    [items.length > 0 && `${items.length} 项`, total !== null && `共 ${formatSize(total)}`].map(
      (part) => part || null
    )
  )
  return {
    body: listBody(
      [...folderRow(payload), ...row("合计", sum)],
      items.map((item, position) => {
        const name = textOf(item["name"], item["relPath"])
        const size = numberOf(item["sizeBytes"])
        return row(`文件 ${position + 1}`, name && `${name}${size === null ? "" : `（${formatSize(size)}）`}`)
      }),
      "项"
    ),
    note: "移入废纸篓后仍可找回，需在电脑端确认",
    receiptTile: countTile("废纸篓", items.length, "redline")
  }
}

const stepRow = (step: string, position: number) => row(`步骤 ${position + 1}`, step)

const readProgram = ({ payload }: CardReading) => {
  const [app, window] = [textOf(payload["targetApp"]), textOf(payload["windowTitle"])]
  const steps = textsOf(payload["plainSteps"])
  return {
    body: listBody(
      [...row("应用", app), ...row("窗口", window === app ? "" : window)],
      steps.map(stepRow),
      "步"
    ),
    note: "需在电脑端确认，按 Esc 可随时停住",
    receiptTile: countTile(steps.length === 0 ? "电脑" : "步", steps.length, "redline")
  }
}

const PRESSES = { click: "点击", fill: "填写", select: "选择", press: "按键" }

const pageStep = (step: JsonObject): string => {
  const operation = textOf(step["op"], step["type"], step["action"], step["kind"])
  if (operation === "") return ""
  const target = textOf(step["label"], step["ref"], step["target"], step["selector"], step["key"])
  return joined(
    [labelIn(PRESSES, operation) ?? operation, joined([target, textOf(step["value"])], "：")],
    " "
  )
}

const readPage = ({ payload }: CardReading) => {
  const steps = entriesOf(payload["steps"])
  return {
    body: listBody(
      [...row("页面", textOf(payload["pageTitle"], payload["url"])), ...row("目标", textOf(payload["goal"]))],
      steps.map((step, position) => stepRow(pageStep(step), position)),
      "步"
    ),
    note: "网页操作需到电脑上确认",
    receiptTile: countTile(steps.length === 0 ? "网页" : "步", steps.length, "redline")
  }
}

const FORMATS = { docx: "Word 成品", xlsx: "Excel 表格", pdf: "PDF 成品" }

const sheetName = (sheet: JsonObject): string => {
  const name = textOf(sheet["name"])
  const { rows } = sheet
  return name && `${name}${Array.isArray(rows) ? `（${rows.length} 行）` : ""}`
}

const readExport = ({ payload }: CardReading) => {
  const format = textOf(payload["format"])
  const target = textOf(payload["targetPath"])
  const folder = hasTrailingPathSeparator(target) ? target.slice(0, -1) : target
  const sheets = format === "xlsx" ? entriesOf(payload["sheets"]).map(sheetName) : []
  return {
    body: rowsBody([
      ...row("格式", labelIn(FORMATS, format) ?? format.toUpperCase()),
      ...row("文件位置", joined([folder, textOf(payload["filename"])], separatorOf(target))),
      ...row("工作表", joined(sheets, "、"))
    ]),
    receiptTile: { unit: "成品", value: format.toUpperCase(), tone: "blue" } as const
  }
}

export const COMPUTER_KINDS = {
  local_fs_write: { title: "整理文件", approve: "好的，帮我改", tone: "signal", read: readWrite },
  local_fs_trash: { title: "清理文件", tone: "danger", read: readTrash },
  computer_act: { title: "替你操作电脑", tone: "danger", read: readProgram },
  browser_act: { title: "网页操作", tone: "danger", read: readPage },
  office_export: { title: "生成成品", approve: "生成并入卷", read: readExport }
} as const satisfies Readonly<Record<string, CardKind>>
