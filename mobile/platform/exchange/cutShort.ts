/** A cloud drive has handed out less of a document than it said there is. */
export class CutShort extends Error {
  override readonly name = "CutShort"
}
