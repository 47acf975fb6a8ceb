/** What other features let one begin with a member. Those that it doesn't name follow. */
export const MEMBER_CARDS = ['message', 'start a pact']
