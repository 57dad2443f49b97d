import { CORE_SAMPLES } from "./samples/core"
import { FILE_SAMPLES } from "./samples/files"
import { FINANCE_SAMPLES } from "./samples/finance"
import { QUESTION_SAMPLES } from "./samples/questions"
import { SPECIAL_SAMPLES } from "./samples/special"
import type { StewardShowcaseEntry } from "./showcaseSample"

export const STEWARD_SHOWCASE_ENTRIES: ReadonlyArray<StewardShowcaseEntry> = [
  ...CORE_SAMPLES,
  ...FILE_SAMPLES,
  ...FINANCE_SAMPLES,
  ...QUESTION_SAMPLES,
  ...SPECIAL_SAMPLES
]
