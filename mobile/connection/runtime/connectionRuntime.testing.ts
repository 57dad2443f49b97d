import { officeByHand } from "./officeByHand.testing"

/** The one computer that a test's phone has. Until the test connects it, it is away. */
export const office = officeByHand()

export const { connectionAtomRuntime } = office
