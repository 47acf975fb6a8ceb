import { AccessibilityInfo } from 'react-native'

/** How long something stays that would go after so long: as the phone's owner has set it. */
export const readingTime = (ms: number): Promise<number> => AccessibilityInfo.getRecommendedTimeoutMillis(ms)

/** Whether the phone reads its screen aloud, which takes a while to come to what has just appeared. */
export const isReadAloud = (): Promise<boolean> => AccessibilityInfo.isScreenReaderEnabled()
