const CODE = '\\.[jt]sx?$'

/** What the platform's own preset says, with what all tests need. `modules` are packages that come as modules. */
function testsOn(platform, modules) {
  const { passWithNoTests, watchPlugins, ...preset } = require(`jest-expo/${platform}/jest-preset`)
  const [compiler, options] = preset.transform[CODE]
  return {
    ...preset,
    transform: {
      ...preset.transform,
      [CODE]: [compiler, { ...options, plugins: [require.resolve('./scripts/jest/late-requires.cjs')] }],
    },
    // The preset knows only those of the platform.
    transformIgnorePatterns: preset.transformIgnorePatterns.map((left) =>
      left.replace('(?!(', `(?!(${modules.map((name) => `${name}/|`).join('')}`),
    ),
    moduleNameMapper: { ...preset.moduleNameMapper, '^@/(.*)$': '<rootDir>/src/$1' },
    cacheDirectory: `<rootDir>/node_modules/.cache/jest`,
  }
}

// The code runs as it does in the browser, where every phone facility has a twin that works; only the page itself is
// missing, which the journeys have.
const browser = testsOn('web', ['leven'])

// Here it runs with the phone's own files, and what a phone brings by itself is stood in for.
const phone = testsOn('android', ['leven', '@shopify', '@legendapp', 'react-native-sortables'])

module.exports = {
  testTimeout: 60_000,
  testSequencer: '<rootDir>/scripts/jest/longest-first.cjs',
  projects: [
    {
      ...browser,
      testEnvironment: '<rootDir>/scripts/jest/three-zones.ts',
      testMatch: ['**/*.test.ts', '**/*.test.tsx'],
      roots: ['<rootDir>/src', '<rootDir>/backend', '<rootDir>/scripts'],
      setupFiles: [
        ...(browser.setupFiles ?? []),
        '<rootDir>/scripts/jest/phone-engine.js',
        'fake-indexeddb/auto',
        '<rootDir>/scripts/jest/features.ts',
      ],
      globalSetup: '<rootDir>/scripts/jest/start-backend.ts',
      globalTeardown: '<rootDir>/scripts/jest/stop-backend.ts',
    },
    {
      ...phone,
      testEnvironment: '<rootDir>/scripts/phone/environment.js',
      testMatch: ['**/*.phone.tsx'],
      roots: ['<rootDir>/src', '<rootDir>/scripts/phone'],
      resolver: 'react-native-reanimated/jest/resolver',
      setupFiles: [
        '<rootDir>/scripts/phone/react-as-released.js',
        ...(phone.setupFiles ?? []),
        '<rootDir>/scripts/jest/phone-engine.js',
        '<rootDir>/scripts/phone/native-side.ts',
        '<rootDir>/scripts/phone/network.ts',
        '<rootDir>/scripts/jest/features.ts',
      ],
    },
  ],
}
