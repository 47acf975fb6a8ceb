import { StyleSheet, useWindowDimensions, type ViewStyle } from 'react-native'

/** Where a page lies in the window. */
export const usePageFrame = () => ({ left: 0, width: useWindowDimensions().width })

/** For a page that doesn't lie in the app's own frame, such as one in a sheet. */
export const pageWidth: ViewStyle = {}

/** For what covers the window, and not only the page. */
export const overWindow: ViewStyle = StyleSheet.absoluteFill
