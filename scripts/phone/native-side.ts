// What a phone brings by itself, as plainly as it goes. Everything of the app's own runs as it does there.

// Packages advise their developers, and nobody on a phone.
console.warn = () => {}

jest.mock('expo-sqlite', () => {
  const { DatabaseSync } = require('node:sqlite')
  return {
    openDatabaseAsync: async () => {
      const db = new DatabaseSync(':memory:')
      // One list of values, or each by itself.
      return {
        execAsync: async (sql: string) => db.exec(sql),
        runAsync: async (sql: string, ...values: unknown[]) => db.prepare(sql).run(...values.flat()),
        getFirstAsync: async (sql: string, ...values: unknown[]) => db.prepare(sql).get(...values.flat()) ?? null,
        getAllAsync: async (sql: string, ...values: unknown[]) => db.prepare(sql).all(...values.flat()),
      }
    },
  }
})

jest.mock('expo-audio', () => ({
  RecordingPresets: { HIGH_QUALITY: { extension: '.m4a', ios: {}, android: {}, web: {} } },
  createAudioPlayer: () => ({ addListener: () => ({ remove() {} }), remove() {} }),
  setAudioModeAsync: async () => {},
}))

jest.mock('expo-notifications', () => {
  const laid = new Map<string, object>()
  return {
    AndroidImportance: {},
    AndroidNotificationVisibility: {},
    SchedulableTriggerInputTypes: { DATE: 'date', TIME_INTERVAL: 'timeInterval' },
    addNotificationResponseReceivedListener: () => ({ remove() {} }),
    getLastNotificationResponse: () => null,
    getPermissionsAsync: async () => ({ granted: true, canAskAgain: true }),
    setNotificationCategoryAsync: async () => {},
    setNotificationChannelAsync: async () => {},
    setNotificationHandler() {},
    getAllScheduledNotificationsAsync: async () => [...laid.values()],
    cancelScheduledNotificationAsync: async (identifier: string) => void laid.delete(identifier),
    scheduleNotificationAsync: async (request: { identifier: string }) => {
      laid.set(request.identifier, request)
      return request.identifier
    },
  }
})

jest.mock('expo-sensors', () => ({
  Pedometer: {
    isAvailableAsync: async () => true,
    getPermissionsAsync: async () => ({ granted: true }),
    watchStepCount: () => ({ remove() {} }),
  },
}))

jest.mock('expo-location/next', () => ({ Location: { stopBackgroundSession: async () => {} }, LocationProfile: {} }))

jest.mock('react-native-health-connect', () => ({
  getSdkStatus: async () => 3,
  initialize: async () => true,
  getGrantedPermissions: async () => [{ accessType: 'read', recordType: 'Steps' }],
  readRecords: async () => ({ records: [] }),
  aggregateRecord: async () => ({}),
}))

jest.mock('react-native-keyboard-controller', () => {
  const { makeMutable } = jest.requireActual('react-native-reanimated')
  const keyboard = { reanimated: { height: makeMutable(0), progress: makeMutable(0) } }
  return { KeyboardProvider: ({ children }: React.PropsWithChildren) => children, useKeyboardContext: () => keyboard }
})

jest.mock('react-native-safe-area-context', () => {
  const insets = { top: 24, right: 0, bottom: 16, left: 0 }
  const frame = { x: 0, y: 0, width: 390, height: 844 }
  return {
    ...jest.requireActual('react-native-safe-area-context'),
    SafeAreaProvider: ({ children }: React.PropsWithChildren) => children,
    initialWindowMetrics: { insets, frame },
    useSafeAreaFrame: () => frame,
    useSafeAreaInsets: () => insets,
  }
})

jest.mock('react-native-worklets', () => ({
  ...jest.requireActual('react-native-worklets'),
  getUIRuntimeHolder: () => ({}),
  getUISchedulerHolder: () => ({}),
}))

// The app's bundler finds the routes; here the disk is asked.
jest.mock('expo-router/_ctx', () => {
  const { globSync } = require('node:fs')
  const { join } = require('node:path')
  const routes = join(__dirname, '../../src/routes')
  const keys = globSync('**/*.tsx', { cwd: routes }).map((file: string) => `./${file}`)
  const ctx = (key: string) => require(join(routes, key))
  return { ctx: Object.assign(ctx, { keys: () => keys.sort(), resolve: (key: string) => key, id: 'routes' }) }
})

// Whatever asks where it stands is in view.
const { measureInWindow } = require('@react-native/jest-preset/jest/MockNativeMethods').default
measureInWindow.mockImplementation((tell: (...place: number[]) => void) => tell(0, 0, 390, 48))

require('react-native-gesture-handler/jestSetup')
