import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { pdfsLike, pdfsSince } from "./pdfInCase"

const paper = (name: string, modifiedAt: string) => ({
  id: name,
  source: "upload",
  name,
  extension: "pdf",
  size: 1,
  modifiedAt,
  version: null,
  versionCount: 0,
  path: `D:\\案件\\陈某案\\产出\\${name}`,
  availability: "available"
})

const BEFORE = "2026-03-02T09:00:00.000Z"
const AFTER = "2026-03-02T09:00:05.000Z"

it.each<[string, ReadonlyArray<ReturnType<typeof paper>>, alike: ReadonlyArray<string>]>([
  ["of its name", [paper("合同.pdf", AFTER)], ["合同.pdf"]],
  ["with the next number", [paper("合同 3.pdf", AFTER)], ["合同 3.pdf"]],
  ["with a year", [paper("合同 2024.pdf", AFTER)], ["合同 2024.pdf"]],
  [
    "beside another that is new",
    [paper("合同.pdf", AFTER), paper("合同（3）.pdf", AFTER)],
    ["合同.pdf", "合同（3）.pdf"]
  ],
  ["for another exhibit", [paper("合同3.pdf", AFTER)], []],
  ["about something more", [paper("合同 补充.pdf", AFTER)], []],
  ["that was changed since, and there before", [paper("合同 2.pdf", AFTER)], []],
  ["that is older", [paper("合同 4.pdf", "2026-03-01T09:00:00.000Z")], []]
])("of the PDFs %s, these may be the one that was asked for", (_, documents, alike) => {
  const there = { documents: [], materials: [paper("合同 2.pdf", BEFORE), paper("合同书.pdf", BEFORE)] }
  const asked = {
    environmentId: EnvironmentId.make("office"),
    projectId: "p",
    filename: "合同.pdf",
    images: [],
    before: { at: BEFORE, alike: pdfsLike("合同.pdf", there) }
  }
  expect(pdfsSince(asked, { documents, materials: there.materials })).toEqual(alike)
})
