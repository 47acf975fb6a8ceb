/** What every script does: it says in one line why it couldn't go on, and leaves nothing running behind it. */
process.on('uncaughtException', (error) => {
  console.error(process.env.DEBUG ? error : error.message)
  process.exit(1)
})
// `exit` is where processes are ended and folders removed; without this a signal would pass it by.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => process.exit(130))
