import { expect, it } from "vitest"
import { freeName } from "./freeName"

it.each([
  ["起诉状.docx", ["a.docx"], "起诉状.docx"],
  ["起诉状.v2.docx", ["起诉状.v2.docx", "起诉状.v2 (1).docx"], "起诉状.v2 (2).docx"],
  [".env", [".env"], ".env (1)"]
])("%s beside %j is saved as %s", (name, taken, free) => {
  expect(freeName(name, new Set(taken))).toBe(free)
})
