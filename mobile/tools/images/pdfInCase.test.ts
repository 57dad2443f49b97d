import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { isMadeSince, pdfsLike } from "./pdfInCase"

const paper = (name: string, modifiedAt: string) => ({
  id: name,
  source: "upload",
  name,
  extension: "pdf",
  size: 1,
  modifiedAt,
  version: null,
  versionCount: 0,
  path: null,
  availability: "available"
})

const BEFORE = "2026-03-02T09:00:00.000Z"
const AFTER = "2026-03-02T09:00:05.000Z"

it.each([
  ["of its name", "合同.pdf", AFTER, "合同.pdf"],
  ["beside others of its name", "合同 3.pdf", AFTER, "合同 3.pdf"],
  ["numbered in another way", "合同（3）.pdf", AFTER, "合同（3）.pdf"],
  ["for another exhibit", "合同3.pdf", AFTER, null],
  ["about something more", "合同 补充.pdf", AFTER, null],
  ["that was changed since, and there before", "合同 2.pdf", AFTER, null],
  ["that the short list of before left out", "合同 4.pdf", "2026-03-01T09:00:00.000Z", null]
])("a PDF %s", (_, name, modifiedAt, found) => {
  const there = { documents: [], materials: [paper("合同 2.pdf", BEFORE), paper("合同书.pdf", BEFORE)] }
  const asked = {
    environmentId: EnvironmentId.make("office"),
    projectId: "p",
    filename: "合同.pdf",
    images: [],
    before: { at: BEFORE, alike: pdfsLike("合同.pdf", there) }
  }
  const now = { documents: [paper(name, modifiedAt)], materials: there.materials }
  expect(isMadeSince(asked, now)).toBe(found)
})
