import { CORE_SAMPLES } from "./core.ts"
import { FILE_SAMPLES } from "./files.ts"
import { FINANCE_SAMPLES } from "./finance.ts"
import { QUESTION_SAMPLES } from "./questions.ts"
import { SPECIAL_SAMPLES } from "./special.ts"
import type { StewardShowcaseEntry } from "./stewardSample.ts"

export const STEWARD_SAMPLES: ReadonlyArray<StewardShowcaseEntry> = [
  ...CORE_SAMPLES,
  ...FILE_SAMPLES,
  ...FINANCE_SAMPLES,
  ...QUESTION_SAMPLES,
  ...SPECIAL_SAMPLES
]
