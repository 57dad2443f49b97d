import { expect, it } from "vitest"
import { isLegalDocumentUrl, LEGAL_URL, PRIVACY_POLICY_URL } from "./legalDocuments"

const { host, protocol } = new URL(LEGAL_URL)

it.each([
  [`${LEGAL_URL}?from=app#part`, true],
  [`${PRIVACY_POLICY_URL}//`, true],
  [`${protocol}//${host.toUpperCase()}/legal`, true],
  [`${protocol === "https:" ? "http:" : "https:"}//${host}/legal`, false],
  [`${LEGAL_URL}/2019`, false],
  [`${protocol}//${host}.example.org/legal`, false],
  [`${protocol}//${host}@example.org/legal`, false],
  ["mailto:legal", false],
  ["legal", false]
])("%s is read in the app: %s", (url, isRead) => {
  expect(isLegalDocumentUrl(url)).toBe(isRead)
})
