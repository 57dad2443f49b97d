import { bundle } from "./bundle.ts"
import { ProgramError } from "./runProgram.ts"

/** The folder with the browser app as the sources are now; ends this process if they do not build. */
export const buildApp = async (): Promise<string> => {
  // Standard output belongs to what the command itself has to say.
  const announcement = setTimeout(() => console.error("Building the app …"), 100)
  try {
    return await bundle("web")
  } catch (error) {
    if (!(error instanceof ProgramError)) throw error
    console.error(`${error.message}\nThe app could not be built.`)
    process.exit(1)
  } finally {
    clearTimeout(announcement)
  }
}
