/** The gallery is looked at in a browser: a phone's build needn't carry it. */
export default () => null
