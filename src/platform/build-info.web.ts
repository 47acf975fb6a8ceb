import Constants from 'expo-constants'

export const buildInfo = {
  version: Constants.expoConfig?.version ?? null,
  channel: null as string | null,
  updateId: null as string | null,
  updatedAt: null as Date | null,
}
