/** What goes on while the computer sleeps. */
export interface WhileAsleep {
  /** By the names under which phones seal them, such as "workbench.completeTask". */
  readonly operations: Readonly<Record<string, (given: never) => unknown>>
  /**
   * What phones may read meanwhile, by the name of the collection. It is published as JSON, with the time at which it was
   * made.
   */
  readonly published: Readonly<Record<string, () => object>>
  /** The same for what there is of each case, with the case's id. */
  readonly publishedOfCases: Readonly<
    Record<string, () => Iterable<readonly [projectId: string, record: object]>>
  >
}
