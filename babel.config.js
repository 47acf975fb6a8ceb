/** In a browser animations run as they are written: the copies of their code for the phone's second thread stay away. */
const browserWorklets = () => ({
  plugins: [['react-native-worklets/plugin', { omitNativeOnlyData: true, substituteWebPlatformChecks: true }]],
})

module.exports = (api) => {
  const isBrowser = api.caller((caller) => caller?.platform === 'web')
  return {
    presets: isBrowser
      ? [browserWorklets, ['babel-preset-expo', { worklets: false, reanimated: false }]]
      : ['babel-preset-expo'],
  }
}
