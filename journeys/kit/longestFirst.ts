import { BaseSequencer, type TestSpecification } from "vitest/node"

/** Starts the app once for each link. If it began late, everything else would be done and wait for it. */
const LONGEST = /\/links\.journey\.ts$/

/** Orders the files by size, as the runner does, which says enough about how long they take. Only `LONGEST` goes first. */
export class LongestFirst extends BaseSequencer {
  override async sort(files: Array<TestSpecification>): Promise<Array<TestSpecification>> {
    // oxlint-disable-next-line unicorn/no-array-sort -- This one is the runner's own, and gives a new list.
    const sorted = await super.sort(files)
    const isLongest = ({ moduleId }: TestSpecification) => LONGEST.test(moduleId)
    return [...sorted.filter(isLongest), ...sorted.filter((file) => !isLongest(file))]
  }
}
