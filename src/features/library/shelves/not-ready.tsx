import { Card } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'

/** In place of the shelves, where the server doesn't know of any yet. */
export const NotReady = () => (
  <Card>
    <Soft text="The library isn't ready on your account yet. It'll appear here soon." />
  </Card>
)
