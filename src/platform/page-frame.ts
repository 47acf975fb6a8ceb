import { useWindowDimensions } from 'react-native'

/** Where a page lies in the window. */
export const usePageFrame = () => ({ left: 0, width: useWindowDimensions().width })
