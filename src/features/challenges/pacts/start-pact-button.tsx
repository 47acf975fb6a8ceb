import { View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import type { Places } from '@/core/places'
import { InkAction } from '@/ui/notebook-kit'
import { go } from '@/ui/screen-kit'
import { usernameIn } from './pact-words'
import { pactsAvailable } from './pacts-store'

/** On the row of another member of one's circle: opens a new pact with them. */
export function StartPactButton({ username, name, onLeave }: Places['circle member']) {
  const isThere = useLoad('pacts-available', async () => ({ on: await pactsAvailable() })).data?.on
  const partner = usernameIn(username)
  if (!isThere || !partner) return null
  return (
    <View style={{ marginTop: 8 }}>
      <InkAction
        quiet
        label="Start a pact"
        spoken={`Start a pact with ${name}`}
        onPress={() => {
          onLeave?.()
          go(`/streaks?with=${partner}`)
        }}
      />
    </View>
  )
}
