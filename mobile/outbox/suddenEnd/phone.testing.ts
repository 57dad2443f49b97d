import * as Layer from "effect/Layer"
import * as Atom from "effect/reactivity/Atom"
import { diskFilesIn } from "../../platform/storage/files/diskFiles.testing"

/** Lies in the folder that the process was started with. */
export const files = diskFilesIn(process.argv[2]!)

export const showAlert = (title: string): void => {
  throw new Error(`The user is told: ${title}`)
}

export const connectionAtomRuntime = Atom.runtime(Layer.empty)
