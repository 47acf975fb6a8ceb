import {
  BackgroundTaskResult,
  BackgroundTaskStatus,
  getStatusAsync,
  registerTaskAsync,
  unregisterTaskAsync,
} from 'expo-background-task'
import { defineTask, isTaskRegisteredAsync } from 'expo-task-manager'

/**
 * Names work that the phone may do while the app is closed. It starts the app's code for it, so this must be said while
 * that code starts. The work answers whether it succeeded.
 */
export const defineWork = (name: string, work: () => Promise<boolean>) =>
  defineTask(name, async () => ((await work()) ? BackgroundTaskResult.Success : BackgroundTaskResult.Failed))

/** Has the work done from now on, at most once in so many minutes. The phone chooses when. May reject. */
export async function scheduleWork(name: string, minutes: number): Promise<void> {
  if ((await getStatusAsync()) !== BackgroundTaskStatus.Available || (await isTaskRegisteredAsync(name))) return
  await registerTaskAsync(name, { minimumInterval: minutes })
}

export async function endWork(name: string): Promise<void> {
  if (await isTaskRegisteredAsync(name)) await unregisterTaskAsync(name)
}
