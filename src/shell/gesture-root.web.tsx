/** In a browser gestures need no root, and their code comes with the first screen that has one. */
export { View as GestureRoot } from 'react-native'
