import type { ThreadPullRequestKey } from "@quarnix/contracts/orchestration/linkedPullRequests"

// Azure DevOps names one repository in several ways; every other service in one.

const AZURE_SSH = /^(?:ssh\.dev\.azure\.com|vs-ssh\.visualstudio\.com)\/v3\/([^/]+)\/([^/]+)\/([^/]+)$/
const AZURE_LEGACY = /^([^./]+)\.visualstudio\.com\/(?:defaultcollection\/)?([^/]+)\/_git\/([^/]+)$/
const AZURE_HOSTED = "dev.azure.com/$1/$2/_git/$3"

/** Takes the host and the repository, joined by "/", in lower case. */
export const canonicalRepositoryKey = (hostAndRepository: string): string =>
  hostAndRepository.replace(AZURE_SSH, AZURE_HOSTED).replace(AZURE_LEGACY, AZURE_HOSTED)

const repositoryKeyOf = ({ host, repository }: ThreadPullRequestKey) =>
  canonicalRepositoryKey(`${host.trim().toLowerCase()}/${repository.trim().toLowerCase()}`)

/** Gives all keys that name the same pull request one spelling. */
export const normalizeThreadPullRequestKey = (key: ThreadPullRequestKey): ThreadPullRequestKey => {
  const [host = "", ...repository] = repositoryKeyOf(key).split("/")
  return { host, repository: repository.join("/"), number: key.number }
}

export const threadPullRequestKeyOf = (key: ThreadPullRequestKey): string =>
  `${repositoryKeyOf(key)}#${key.number}`

/** Whether both name the same pull request. */
export const threadPullRequestKeysEqual = (a: ThreadPullRequestKey, b: ThreadPullRequestKey): boolean =>
  threadPullRequestKeyOf(a) === threadPullRequestKeyOf(b)
