import type { Feature } from "../theme/navigation/feature"

// Screens that are yet to come. Each moves to its feature when that is built; until then its links already lead to a
// page that says so.

interface CaseChoice {
  readonly environmentId?: string
  readonly projectId?: string
  readonly projectTitle?: string
}

export const documentTools: Feature<{
  }
}
