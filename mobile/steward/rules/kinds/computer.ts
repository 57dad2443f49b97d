import { hasTrailingPathSeparator, separatorOf } from "@quarnix/client-runtime/state/projects/projectPaths"
import { fieldsOf, type JsonObject } from "@quarnix/shared/jsonFields"
import type { CardKind, CardReading, CardRow } from "../cardView"
import { labelIn, spokenLabel } from "../labels"
import { joined, letterOf, listOf, numberOf, textOf, wordsOf } from "../payload"
import { countTile, DONE_MARK, listBody, row, rowsBody } from "../rows"

// Cards about files and programs on the computer.

const folderRow = (payload: JsonObject) =>
  row("文件夹", wordsOf(payload["folderBread"], payload["folderLabel"]))

const OPERATIONS = { rename: "改名", mkdir: "新建夹", write_text: "新建文" }

/** Whether the row of a file operation says everything that the operation does. */
const isPlain = ({ content, from, op, path, to }: JsonObject): boolean => {
  switch (op) {
    case "rename":
      return textOf(from) !== "" && textOf(to) !== ""
    case "mkdir":
      return textOf(path) !== ""
    case "write_text":
      return textOf(path) !== "" && (content == null || content === "" || letterOf(content) !== "")
    default:
      return false
  }
}

/** An operation that this app does not know is shown too: the lawyer must see all that is being asked for. */
const operationRow = (given: unknown): ReadonlyArray<CardRow> => {
  const entry = fieldsOf(given)
  const operation = textOf(entry["op"])
  const content = letterOf(entry["content"])
  const length = [...content].length
  const path = textOf(entry["path"])
  const what = joined([textOf(entry["from"]), textOf(entry["to"])], " → ")
  const size = path === "" || length === 0 ? "" : `（${length} 字）`
  return row(
    spokenLabel(OPERATIONS, operation) ?? "其他操作",
    `${textOf(what, path, given)}${size}`,
    content === "" ? {} : { detail: content }
  )
}

const readWrite = ({ payload }: CardReading) => {
  const operations = listOf(payload["ops"])
  const isUnclear = operations.length === 0 || !operations.every((each) => isPlain(fieldsOf(each)))
  return {
    body: listBody(
      [...folderRow(payload), ...row("说明", wordsOf(payload["summary"]))],
      operations.map(operationRow),
      "项调整"
    ),
    isUnclear,
    note: isUnclear ? null : "仅整理电脑上已授权文件夹，纯本机处理、支持撤销",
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
  const items = listOf(payload["items"])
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
        const { name: given, relPath, sizeBytes } = fieldsOf(item)
        const name = textOf(given, relPath, item)
        const size = numberOf(sizeBytes)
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
  const [app, window] = [wordsOf(payload["targetApp"]), wordsOf(payload["windowTitle"])]
  const steps = listOf(payload["plainSteps"]).flatMap((step) => wordsOf(step) || [])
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

const pageStep = (given: unknown): string => {
  const step = fieldsOf(given)
  const operation = textOf(step["op"], step["type"], step["action"], step["kind"])
  if (operation === "") return wordsOf(given)
  const target = wordsOf(step["label"], step["ref"], step["target"], step["selector"], step["key"])
  return joined(
    [spokenLabel(PRESSES, operation) ?? "操作", joined([target, wordsOf(step["value"])], "：")],
    " "
  )
}

const readPage = ({ payload }: CardReading) => {
  const steps = listOf(payload["steps"])
  return {
    body: listBody(
      [
        ...row("页面", wordsOf(payload["pageTitle"], payload["url"])),
        ...row("目标", wordsOf(payload["goal"]))
      ],
      steps.map((step, position) => stepRow(pageStep(step), position)),
      "步"
    ),
    note: "网页操作需到电脑上确认",
    receiptTile: countTile(steps.length === 0 ? "网页" : "步", steps.length, "redline")
  }
}

const FORMATS = { docx: "Word 成品", xlsx: "Excel 表格", pdf: "PDF 成品" }

const sheetName = (sheet: unknown): string => {
  const name = wordsOf(sheet)
  const { rows } = fieldsOf(sheet)
  return name && `${name}${Array.isArray(rows) ? `（${rows.length} 行）` : ""}`
}

const readExport = ({ payload }: CardReading) => {
  const format = textOf(payload["format"])
  const places = [payload["targetPath"], payload["filename"]]
  const target = wordsOf(payload["targetPath"])
  const folder = hasTrailingPathSeparator(target) ? target.slice(0, -1) : target
  const sheets = format === "xlsx" ? listOf(payload["sheets"]).map(sheetName) : []
  return {
    body: rowsBody([
      ...row("格式", labelIn(FORMATS, format) ?? format.toUpperCase()),
      ...row("文件位置", joined([folder, wordsOf(payload["filename"])], separatorOf(target))),
      ...row("工作表", joined(sheets, "、"))
    ]),
    isUnclear: places.some((place) => place != null && typeof place !== "string"),
    receiptTile: { unit: "成品", value: format.toUpperCase() || DONE_MARK, tone: "blue" } as const
  }
}

export const COMPUTER_KINDS = {
  local_fs_write: { title: "整理文件", approve: "好的，帮我改", tone: "signal", read: readWrite },
  local_fs_trash: { title: "清理文件", tone: "danger", read: readTrash },
  computer_act: { title: "替你操作电脑", tone: "danger", read: readProgram },
  browser_act: { title: "网页操作", tone: "danger", read: readPage },
  office_export: { title: "生成成品", approve: "生成并入卷", read: readExport }
} as const satisfies Readonly<Record<string, CardKind>>
