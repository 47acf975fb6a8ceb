/** What the server refuses, by its words. */
const REFUSALS = {
  'bill:blocked': "This bill can't include everyone you picked. Try fewer people.",
  'bill:slow_down': "That's a lot of bills for now. Try again in a while.",
  'bill:title': 'Give the bill a name, up to 80 characters.',
  'bill:currency': 'Choose a currency for the bill.',
  'bill:total': 'Type what the bill came to.',
  'bill:payer': 'The person who paid is not in this circle any more.',
  'bill:people': 'Choose between 1 and 50 people to split it with.',
  'bill:person': 'Someone on the bill is not in this circle any more. Check who is on it.',
  'bill:share': 'Each part needs to be an amount, or left empty.',
  'bill:sum': 'The parts need to add up to the total.',
  'bill:nobody_owes': 'Add at least one other person to split it with.',
  'bill:own_part': 'The person who paid has nothing to settle.',
  'bill:closed': "This bill was closed, so it can't be changed.",
  'bill:not_found': "This bill isn't here any more.",
  'bill:not_member': "You're not in this circle any more.",
  missing: "Bills aren't available yet.",
}

const words = (notAllowed: string, otherwise: string) => ({ 'bill:not_allowed': notAllowed, ...REFUSALS, otherwise })

const NOT_THEIRS = "Only whoever added the bill, the circle's owner or an admin can do that."

/** What a person reads of each write that failed. */
export const FAILED = {
  create: words("You can't add a bill here.", "Couldn't save the bill. Check your connection and try again."),
  settle: words(
    'Only the person who paid, or the person whose part it is, can mark it settled.',
    "Couldn't mark it settled. Try again.",
  ),
  reopen: words(
    'Only the person who paid, or the person whose part it is, can undo this.',
    "Couldn't undo that. Try again.",
  ),
  close: words(NOT_THEIRS, "Couldn't close the bill. Try again."),
  remove: words(NOT_THEIRS, "Couldn't delete the bill. Try again."),
}
