/** The server of the page also answers for the account service. */
export const serviceOrigin: string = window.location.origin
