import { createClient } from '@supabase/supabase-js'
import { useEffect } from 'react'
import { Text } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import Animated, { FadeIn } from 'react-native-reanimated'

const backend = createClient('http://127.0.0.1:9', 'none')

/** What every app of this stack has before it has anything of its own: router, animations, gestures, a session to read. */
export default function Empty() {
  useEffect(() => {
    backend.auth.getSession().then(() => performance.mark('usable'))
  }, [])
  return (
    <GestureHandlerRootView>
      <Animated.View entering={FadeIn}>
        <Text>Nothing here</Text>
      </Animated.View>
    </GestureHandlerRootView>
  )
}
