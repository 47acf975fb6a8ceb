import Constants from 'expo-constants'
import { channel, createdAt, updateId } from 'expo-updates'

/** Which code is running: the installed build's, or an update's over the air. */
export const buildInfo = {
  version: Constants.expoConfig?.version ?? null,
  channel,
  updateId,
  updatedAt: createdAt,
}
