/** Node has more than the phone's engine: what that lacks goes before a test begins. */
delete Array.prototype.toSorted
delete Array.fromAsync
delete RegExp.escape
const known = ['getCanonicalLocales', 'Collator', 'DateTimeFormat', 'NumberFormat']
for (const name of Object.getOwnPropertyNames(Intl)) if (!known.includes(name)) delete Intl[name]
