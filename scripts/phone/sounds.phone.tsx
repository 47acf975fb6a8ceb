import type { ReactElement } from 'react'
import { Text } from 'react-native'
import { createRoot } from 'test-renderer'
import { Avatar } from '@/ui/avatar'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { missedByEar } from './sounds'

const words = <Text>4 glasses</Text>

test.each<[string, ReactElement, string[]]>([
  ['its words', <Pressable>{words}</Pressable>, []],
  ['no name', <Pressable />, ['Something to press has no name']],
  ['a label alone', <Pressable aria-label="Open Water" children={words} />, ['"Open Water" leaves out "4 glasses"']],
  ['a label and its words', <Pressable aria-label="Open Water, 4 glasses" children={words} />, []],
  [
    'a person in a row',
    <Pressable>
      <Avatar name="Sara" />
      <Text>Sara Malik</Text>
    </Pressable>,
    [],
  ],
  ['a hint', <Pressable aria-label="Open Water" accessibilityHint="4 glasses today" children={words} />, []],
  [
    'a card with a title',
    <Card>
      <CardHead title="Water" />
      {words}
      {words}
    </Card>,
    [],
  ],
  [
    'a card without one',
    <Card>
      {words}
      {words}
    </Card>,
    ['A card has no heading: "4 glasses 4 glasses"'],
  ],
])('what is heard of %s', async (_, drawn, missed) => {
  const root = createRoot({ textComponentTypes: ['Text'] })
  root.render(drawn)
  await new Promise((done) => setTimeout(done, 50))
  expect(missedByEar(root.container)).toEqual(missed)
})
