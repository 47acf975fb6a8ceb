/** The browser's twin. A page that was out of sight has lost its hold, and takes it again. */
export function keepAwake(): () => void {
  let held: Promise<WakeLockSentinel | undefined> = Promise.resolve(undefined)
  const hold = () => {
    if (document.visibilityState !== 'visible') return
    held = (async () => navigator.wakeLock?.request('screen'))().catch(() => undefined)
  }
  hold()
  document.addEventListener('visibilitychange', hold)
  return () => {
    document.removeEventListener('visibilitychange', hold)
    void held.then((lock) => lock?.release()).catch(() => {})
  }
}
