const FULL = /ENOSPC|no space left|disk is full|quota/i

/** Systems say it in English. Whoever wrote something reads why it could not be kept, and what to do. */
export const sayingFullDisk = async <A>(writing: Promise<A>): Promise<A> => {
  try {
    return await writing
  } catch (error) {
    if (!(error instanceof Error) || !FULL.test(`${error.name} ${error.message}`)) throw error
    throw new Error("存储空间不足，请腾出一些空间后再试。", { cause: error })
  }
}
