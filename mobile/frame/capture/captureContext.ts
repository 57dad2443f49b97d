/**
 * The case that gets what is captured, such as a spoken note. Without a case the computer finds one, without a computer any takes
 * it.
 */
export interface CaptureContext {
  readonly environmentId: string | null
  readonly projectId: string | null
  readonly projectTitle: string | null
}

export const NO_CASE_CONTEXT: CaptureContext = { environmentId: null, projectId: null, projectTitle: null }
