export default async function stop() {
  await (globalThis as { stopBackend?: () => Promise<void> }).stopBackend?.()
}
