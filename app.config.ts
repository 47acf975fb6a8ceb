import type { ExpoConfig } from 'expo/config'

const config: ExpoConfig = {
  name: 'Wendlow',
  slug: 'wendlow',
  version: '1.0.0',
  scheme: 'wendlownative',
  orientation: 'portrait',
  userInterfaceStyle: 'automatic',
  platforms: ['android', 'web'],
  android: { package: 'app.wendlow' },
  web: { bundler: 'metro', output: 'single' },
  plugins: [['expo-router', { root: 'src/routes' }]],
  experiments: { reactCompiler: true, typedRoutes: true },
}

export default config
