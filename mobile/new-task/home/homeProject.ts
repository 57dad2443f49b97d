import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"

interface Project {
  readonly environmentId: string
  readonly id: string
}

interface Thread {
  readonly environmentId: string
  readonly projectId: string
  readonly archivedAt: string | null
  readonly latestUserMessageAt?: string | null | undefined
  readonly updatedAt?: string | null | undefined
  readonly createdAt?: string | null | undefined
}

const timeOf = ({ createdAt, latestUserMessageAt, updatedAt }: Thread): number =>
  [latestUserMessageAt, updatedAt, createdAt]
    .map((time) => Date.parse(time ?? ""))
    .find((time) => !Number.isNaN(time)) ?? 0

/** The case that was worked on last. */
export const selectRecentProjectWithConversation = <P extends Project>({
  projects,
  threads
}: {
  readonly projects: ReadonlyArray<P>
  readonly threads: ReadonlyArray<Thread>
}): P | undefined => {
  const byKey = new Map(projects.map((project) => [`${project.environmentId}:${project.id}`, project]))
  let latest: { readonly project: P; readonly time: number } | undefined
  for (const thread of threads) {
    const project = byKey.get(`${thread.environmentId}:${thread.projectId}`)
    if (thread.archivedAt !== null || project === undefined || project.id === WORKBENCH_PROJECT_ID) continue
    const time = timeOf(thread)
    if (latest === undefined || time > latest.time) latest = { project, time }
  }
  return latest?.project
}
