import { useState } from 'react'
import { View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { AVATAR_MARKS, Avatar } from '@/ui/avatar'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { SavedCopyNote, WillSyncTag } from '@/ui/offline-notices'
import { PrivatePicture } from '@/ui/private-picture'
import { LinkText, RowError, useAction } from '@/ui/screen-kit'
import { confirmAction, EmptyState, LoadError } from '@/ui/states'
import { StillRows } from '@/ui/still-rows'
import { LONG, nothing, Piece, RTL } from './frame'

const wait = () => new Promise((done) => setTimeout(done, 1500))

const DRAWING =
  "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 9 9'%3E%3Crect width='9' height='9' fill='%239bb2df'/%3E%3Ccircle cx='6' cy='3' r='2' fill='%23fff'/%3E%3C/svg%3E"
const PICTURES = {
  sign: (path: string) =>
    path === 'waiting' ? new Promise<null>(() => {}) : Promise.resolve(path === 'there' ? DRAWING : null),
  forget: nothing,
}
const PICTURE = { width: 96, height: 96, borderRadius: 14 }

const DUE = ['Rent', 'Gym', LONG, 'Paper']

/** Every first press on "Gym" fails. */
function LeavingRows() {
  const [due, setDue] = useState(DUE)
  const action = useAction({ perKey: true })
  const settle = (name: string) => {
    const isRefused = name === 'Gym' && action.errorOf(name) === null
    void action.run(name, () => wait().then(() => !isRefused), {
      after: () => setDue((all) => all.filter((other) => other !== name)),
    })
  }
  return (
    <Piece name="Rows that leave">
      <Card>
        <StillRows ruled empty={<LinkText label="Show them again" onPress={() => setDue(DUE)} />}>
          {due.map((name) => (
            <View key={name}>
              <LinkText label={name} disabled={action.isBusy(name)} onPress={() => settle(name)} />
              <RowError text={action.errorOf(name)} />
            </View>
          ))}
        </StillRows>
      </Card>
    </Piece>
  )
}

export function StatesGallery() {
  const today = useToday()
  const [answer, setAnswer] = useState('Ask something')
  return (
    <>
      <Piece name="Avatar" row>
        {AVATAR_MARKS.map((mark) => (
          <Avatar key={mark} mark={mark} name={mark} size={48} />
        ))}
        <Avatar name="amina" onPress={nothing} />
        <Avatar name={RTL} />
        <Avatar name="🌻 Flora" />
        <Avatar />
        <Avatar anonymous name="Hidden" />
        <Avatar url="https://nowhere.invalid/photo.jpg" mark="moon" />
        <Avatar name="Élodie" size={96} />
      </Piece>
      <Piece name="Private picture: there, waiting, not loaded" row>
        <PrivatePicture path="there" files={PICTURES} style={PICTURE} label="A drawing" />
        <PrivatePicture path="waiting" files={PICTURES} style={PICTURE} />
        <PrivatePicture path="missing" files={PICTURES} style={PICTURE} />
      </Piece>
      <Piece name="Offline notices">
        <SavedCopyNote savedAt={`${today}T06:30:00.000Z`} onRetry={wait} />
        <WillSyncTag />
      </Piece>
      <Piece name="Load error, in a row">
        <LoadError compact title="Couldn't load your writing" onRetry={wait} />
        <LoadError compact title={LONG} onRetry={wait} />
      </Piece>
      <LeavingRows />
      <Piece name="Question">
        <QuietButton
          label={answer}
          onPress={() =>
            confirmAction('Delete this page?', 'It can’t be brought back.', 'Delete', () => setAnswer('Deleted'))
          }
        />
      </Piece>
      <View style={{ marginHorizontal: -18 }}>
        <LoadError onRetry={wait} />
        <EmptyState
          icon="book-outline"
          title="No pages yet"
          subtitle="Write a line about today. It stays on this phone and in your account, and nowhere else."
          action={{ label: 'Write today', onPress: nothing }}
        />
        <EmptyState icon="compass-outline" title="Nothing here" subtitle="This one has no drawing of its own." />
      </View>
    </>
  )
}
