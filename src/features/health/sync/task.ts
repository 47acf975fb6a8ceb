import { defineWork } from '@/platform/background'

export const HEALTH_SYNC_TASK = 'wendlow-health-sync'

// The phone starts the app's code for this alone: it must be known from the start, and load the rest only when it runs.
defineWork(HEALTH_SYNC_TASK, async () => (await import('./run')).syncHealth())
