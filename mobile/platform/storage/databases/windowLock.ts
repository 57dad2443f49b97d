/** Runs `work` while no other window of the app is at work under the same name. A phone has only one. */
export const withWindowLock = <A>(_name: string, work: () => Promise<A>): Promise<A> => work()
