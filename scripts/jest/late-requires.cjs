/** Tests know no `import()`: without this, whatever the app loads later fails in them, mostly without a word. */
module.exports = ({ template }) => ({
  visitor: {
    CallExpression(path) {
      const { callee, arguments: from } = path.node
      if (callee.type !== 'Import') return
      path.replaceWith(template.expression('Promise.resolve().then(() => require(FROM))')({ FROM: from[0] }))
    },
  },
})
