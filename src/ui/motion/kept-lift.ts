import { makeMutable } from 'react-native-reanimated'

/** The height and gap of the celebration card on the screen, or 0: the toast raises itself by it. */
export const keptLift = makeMutable(0)
