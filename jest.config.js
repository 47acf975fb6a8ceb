const preset = require('jest-expo/web/jest-preset')

const CODE = '\\.[jt]sx?$'
const [compiler, options] = preset.transform[CODE]

// The code runs as it does in the browser, where every phone facility has a twin that works; only the page itself is
// missing, which the journeys have.
module.exports = {
  ...preset,
  transform: {
    ...preset.transform,
    [CODE]: [compiler, { ...options, plugins: [require.resolve('./scripts/jest/late-requires.cjs')] }],
  },
  // Of the packages that come as modules the preset knows only those of the platform.
  transformIgnorePatterns: preset.transformIgnorePatterns.map((left) => left.replace('(?!(', '(?!(leven/|')),
  testEnvironment: '<rootDir>/scripts/jest/three-zones.ts',
  testMatch: ['**/*.test.ts', '**/*.test.tsx'],
  roots: ['<rootDir>/src', '<rootDir>/backend', '<rootDir>/scripts'],
  moduleNameMapper: { ...preset.moduleNameMapper, '^@/(.*)$': '<rootDir>/src/$1' },
  setupFiles: [
    ...(preset.setupFiles ?? []),
    '<rootDir>/scripts/jest/phone-engine.js',
    'fake-indexeddb/auto',
    '<rootDir>/scripts/jest/features.ts',
  ],
  globalSetup: '<rootDir>/scripts/jest/start-backend.ts',
  globalTeardown: '<rootDir>/scripts/jest/stop-backend.ts',
  cacheDirectory: '<rootDir>/node_modules/.cache/jest',
  testTimeout: 60_000,
}
