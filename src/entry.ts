import '@/core/backend'
import 'expo-router/entry'
import { onAppState } from '@/platform/app-state'
import { registrations } from '@/shell/registrations'

onAppState((state) => {
  if (state !== 'background') return
  for (const leave of registrations.leaving) leave().catch(() => {})
})
