import { writeSync } from 'node:fs'
import { isMainThread, Worker, workerData } from 'node:worker_threads'

const LONGEST_MS = 30_000
/** A machine that slept wakes up with its wait over, but its process well. */
const WAKING_MS = 5_000

/**
 * The database works in this process's one thread, and a statement can't be broken off. When one never ends, nobody would
 * be answered any more: then the process ends. Every answered write is safe, and the next start goes on from there.
 */
export function endWhenStuck(): void {
  const beats = new Int32Array(new SharedArrayBuffer(4))
  new Worker(new URL(import.meta.url), { workerData: beats }).unref()
  setInterval(() => {
    Atomics.add(beats, 0, 1)
    Atomics.notify(beats, 0)
  }, 1000)
}

function watch(beats: Int32Array) {
  for (;;) {
    const last = Atomics.load(beats, 0)
    const isStill = (ms: number) => Atomics.wait(beats, 0, last, ms) === 'timed-out'
    if (!isStill(LONGEST_MS) || !isStill(WAKING_MS)) continue
    writeSync(2, 'The database has been busy with one statement for half a minute: the backend ends.\n')
    process.kill(process.pid, 'SIGKILL')
  }
}

if (!isMainThread) watch(workerData)
