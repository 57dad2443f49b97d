import * as Schema from "effect/Schema"
import { expect, it } from "vitest"
import {
  looksLikeChineseCopy,
  REMOTE_UNRECOGNIZED_RESULT_COPY,
  UserFacingError,
  userFacingErrorText
} from "./errorTexts"

it.each([
  ["a Chinese message", new Error("配对没有成功"), "配对没有成功"],
  ["with blanks around it", " 配对没有成功 ", " 配对没有成功 "],
  ["with a name of two words", { message: "请先打开 Orvel Code 再试" }, "请先打开 Orvel Code 再试"],
  [
    "with English words that never meet three in a row",
    "请用 Wi Fi，或者 USB 连接",
    "请用 Wi Fi，或者 USB 连接"
  ],
  [
    "with a file that has an English name",
    new UserFacingError("文件太大：Loan contract final.pdf"),
    "文件太大：Loan contract final.pdf"
  ],
  [
    "of a step that only holds the reason",
    new Error("Saving failed", { cause: new Error("空间不足") }),
    "空间不足"
  ],
  [
    "of the last of several steps",
    new Error("Saving failed", {
      cause: new Error("Writing failed", { cause: new Error("x", { cause: new Error("空间不足") }) })
    }),
    "空间不足"
  ],
  ["with an English sentence, broken over lines", "失败：the\nsocket closed", "回退"],
  ["with a word of the schema checks", "Expected 文本", "回退"],
  [
    "English about a file with a Chinese name",
    "EACCES: permission denied, open '/Users/周/案件/起诉状.md'",
    "回退"
  ],
  ["English about a name with a blank", "EBUSY: resource busy, open C:\\案件\\甲 乙\\b.docx", "回退"],
  ["English about a computer with a Chinese name", "connect ECONNREFUSED 张律师的电脑:80", "回退"],
  ["English about a folder on Windows", "Not found: C:\\案件\\借条", "回退"],
  ["with a file that could not be opened", "打不开 '/案件/起诉状.md'", "打不开 '/案件/起诉状.md'"],
  ["English only", new Error("Request failed"), "回退"],
  ["nothing to read", null, "回退"],
  ["a number", 42, "回退"],
  ["a message that is no text", { message: 42 }, "回退"]
])("%s", (_, error, expected) => {
  expect(userFacingErrorText(error, "回退")).toBe(expected)
})

it("asks to update the computer when its reply cannot be read, whatever the check says", () => {
  let thrown: unknown
  try {
    Schema.decodeUnknownSync(Schema.String.annotate({ message: "应当是文本" }))(1)
  } catch (error) {
    thrown = error
  }
  expect(userFacingErrorText({ _tag: "SchemaError", message: "应当是文本" }, "回退")).toBe(
    REMOTE_UNRECOGNIZED_RESULT_COPY
  )
  expect(userFacingErrorText(thrown, "回退")).toBe(REMOTE_UNRECOGNIZED_RESULT_COPY)
})

it.each([
  ["配对没有成功，请稍后重试", true],
  ["配对没有成功 URL", false],
  ["OK，好", true],
  ["！", false]
])("%s reads as Chinese: %s", (text, expected) => {
  expect(looksLikeChineseCopy(text)).toBe(expected)
})
