export const withWindowLock = <A>(name: string, work: () => Promise<A>): Promise<A> =>
  navigator.locks.request(name, work) as Promise<A>
