import {
  registerWidgetTaskHandler,
  requestWidgetUpdate,
  type WidgetTaskHandler,
  type WidgetTaskHandlerProps,
} from 'react-native-android-widget'

/** What a home-screen widget is drawn with. It isn't React that draws: whoever uses them begins with 'use no memo'. */
export { FlexWidget, SvgWidget, TextWidget } from 'react-native-android-widget'

/** A widget in the phone's light and in its dark look. */
export type WidgetDrawing = { light: React.JSX.Element; dark: React.JSX.Element }

/** A widget was placed, resized, tapped, or wants to be drawn anew. */
export type WidgetEvent = WidgetTaskHandlerProps

/** The phone starts the app's code for its widgets alone: this must be said while that code starts. */
export const handleWidgets = (handler: WidgetTaskHandler) => registerWidgetTaskHandler(handler)

/** Draws all widgets of a name that stand on the home screen, and answers once that is done. */
export async function redrawWidgets(widgetName: string, draw: () => Promise<WidgetDrawing>): Promise<void> {
  const drawings: Promise<WidgetDrawing>[] = []
  const renderWidget = () => {
    const drawing = draw()
    drawings.push(drawing)
    return drawing
  }
  await requestWidgetUpdate({ widgetName, renderWidget })
  // The request itself is over before anything is drawn, and the phone then ends the app's work.
  await Promise.allSettled(drawings)
}
