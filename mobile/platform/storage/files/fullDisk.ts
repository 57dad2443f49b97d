const FULL = /ENOSPC|no space left|disk is full|quota/i

export class FullDisk extends Error {
  constructor(cause: unknown) {
    super("存储空间不足，请腾出一些空间后再试。", { cause })
  }
}

/** Passes on what `writing` gives. If the disk is full, rejects with a text that tells the user so, and what to do. */
export const sayingFullDisk = async <A>(writing: Promise<A>): Promise<A> => {
  try {
    return await writing
  } catch (error) {
    if (!FULL.test(String(error))) throw error
    throw new FullDisk(error)
  }
}
