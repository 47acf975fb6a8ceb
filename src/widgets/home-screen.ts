import { onAppState } from '@/platform/app-state'
import { handleWidgets } from '@/platform/widgets'

// The phone starts the app's code for a tap on a widget: the handler must be known from the start, and load the rest then.
const tasks = () => import('./widget-tasks')

handleWidgets(async (event) => (await tasks()).widgetTaskHandler(event))

// Whoever leaves the app looks at the home screen next.
onAppState((state) => {
  if (state === 'background')
    tasks().then(
      ({ refreshWidgets }) => refreshWidgets(),
      () => {},
    )
})
