import { expect, it } from "vitest"
import { changeRequestUrlFor, parseChangeRequestUrl } from "./changeRequestUrls.ts"
import {
  DEFAULT_CHANGE_REQUEST_TERMINOLOGY,
  getChangeRequestTerminology,
  getChangeRequestTerminologyForKind,
  resolveChangeRequestPresentation
} from "./changeRequestWords.ts"
import { detectSourceControlProviderFromRemoteUrl } from "./codeHosts.ts"

it.each([
  ["git@github.com:o/r.git", "PR", "pull request", "GitHub pull request"],
  ["https://gitlab.firm.test/o/r", "MR", "merge request", "GitLab merge request"],
  ["https://code.firm.test/o/r", "change request", "change request", "change request"],
  // Not a remote: nothing is known of the service.
  ["", "PR", "pull request", "GitHub pull request"]
])("of %j speaks as its service does", (remote, shortLabel, singular, providerLongName) => {
  const provider = detectSourceControlProviderFromRemoteUrl(remote)
  expect(getChangeRequestTerminology(provider)).toEqual({ shortLabel, singular })
  expect(resolveChangeRequestPresentation(provider).providerLongName).toBe(providerLongName)
})

it("falls back to the usual words", () => {
  expect(getChangeRequestTerminologyForKind(undefined)).toEqual(DEFAULT_CHANGE_REQUEST_TERMINOLOGY)
})

it.each(["github", "gitlab", "azure-devops", "bitbucket"] as const)(
  "shows an address of %s that it has",
  (kind) => {
    const { urlExample } = resolveChangeRequestPresentation({ kind, name: kind, baseUrl: "" })
    const { host, number, repository } = parseChangeRequestUrl(urlExample)!
    expect(changeRequestUrlFor(kind, host, repository, number)).toBe(urlExample)
  }
)
