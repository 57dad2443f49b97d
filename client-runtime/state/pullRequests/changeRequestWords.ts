import type {
  SourceControlProviderInfo,
  SourceControlProviderKind
} from "@quarnix/contracts/sourceControl/sourceControlProviders"

// What each service calls a change request.

interface ChangeRequestPresentation {
  readonly icon: string
  readonly providerName: string
  readonly shortName: string
  readonly longName: string
  readonly pluralLongName: string
  readonly providerLongName: string
  /** An example for the service's own command-line tool, such as "gh pr checkout 123". */
  readonly checkoutCommandExample?: string
  readonly urlExample: string
}

const PULL_REQUEST = { shortName: "PR", longName: "pull request", pluralLongName: "pull requests" }

const PRESENTATIONS: Readonly<Record<SourceControlProviderKind, ChangeRequestPresentation>> = {
  github: {
    ...PULL_REQUEST,
    icon: "github",
    providerName: "GitHub",
    providerLongName: "GitHub pull request",
    checkoutCommandExample: "gh pr checkout 123",
    urlExample: "https://github.com/owner/repo/pull/42"
  },
  gitlab: {
    icon: "gitlab",
    providerName: "GitLab",
    shortName: "MR",
    longName: "merge request",
    pluralLongName: "merge requests",
    providerLongName: "GitLab merge request",
    checkoutCommandExample: "glab mr checkout 123",
    urlExample: "https://gitlab.com/group/project/-/merge_requests/42"
  },
  "azure-devops": {
    ...PULL_REQUEST,
    icon: "azure-devops",
    providerName: "Azure DevOps",
    providerLongName: "Azure DevOps pull request",
    checkoutCommandExample: "az repos pr checkout --id 123",
    urlExample: "https://dev.azure.com/org/project/_git/repo/pullrequest/42"
  },
  bitbucket: {
    ...PULL_REQUEST,
    icon: "bitbucket",
    providerName: "Bitbucket",
    providerLongName: "Bitbucket pull request",
    urlExample: "https://bitbucket.org/workspace/repo/pull-requests/42"
  },
  unknown: {
    icon: "change-request",
    providerName: "source control",
    shortName: "change request",
    longName: "change request",
    pluralLongName: "change requests",
    providerLongName: "change request",
    urlExample: "#42"
  }
}

/** A repository of which nothing is known yet is spoken of as one on GitHub. */
const presentationOf = (kind: SourceControlProviderKind | null | undefined) => PRESENTATIONS[kind ?? "github"]

export const resolveChangeRequestPresentation = (
  provider: SourceControlProviderInfo | null | undefined
): ChangeRequestPresentation => presentationOf(provider?.kind)

interface ChangeRequestTerminology {
  readonly shortLabel: string
  readonly singular: string
}

export const getChangeRequestTerminologyForKind = (
  kind: SourceControlProviderKind | null | undefined
): ChangeRequestTerminology => {
  const { longName, shortName } = presentationOf(kind)
  return { shortLabel: shortName, singular: longName }
}

export const DEFAULT_CHANGE_REQUEST_TERMINOLOGY = getChangeRequestTerminologyForKind(null)

export const getChangeRequestTerminology = (
  provider: SourceControlProviderInfo | null | undefined
): ChangeRequestTerminology => getChangeRequestTerminologyForKind(provider?.kind)
