// People have React as it is in a release: that is also several times as quick as the one for developers. Others only look
// whether tests run.
process.env.NODE_ENV = 'production'
const { jsx } = require('react/jsx-runtime')
require('react/jsx-dev-runtime').jsxDEV = (type, props, key) => jsx(type, props, key)
for (const name of ['react', 'scheduler', 'react-reconciler', 'react-reconciler/constants']) require(name)
process.env.NODE_ENV = 'test'
