import { BaseSequencer, type TestSpecification } from "vitest/node"

/** It starts the app once for each link there is. Begun as one of the last, it would be waited for alone. */
const LONGEST = /\/links\.journey\.ts$/

/** By the size of their files, as usual, which tells as much of all others. */
export class LongestFirst extends BaseSequencer {
  override async sort(files: Array<TestSpecification>): Promise<Array<TestSpecification>> {
    // oxlint-disable-next-line unicorn/no-array-sort -- This one is the runner's own, and gives a new list.
    const sorted = await super.sort(files)
    const isLongest = ({ moduleId }: TestSpecification) => LONGEST.test(moduleId)
    return [...sorted.filter(isLongest), ...sorted.filter((file) => !isLongest(file))]
  }
}
