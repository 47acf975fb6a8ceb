import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { monthName } from '@/core/days'
import { useUserId } from '@/core/session/session'
import { tap } from '@/ui/haptics'
import { ListPage } from '@/ui/list-page'
import { Card, PageHeader } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { PrivatePicture } from '@/ui/private-picture'
import { ErrorLine, goBack, LinkText, Note, SectionLabel, Soft, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { useReadTogether } from '@/ui/together'
import { deletePhotos, loadPhotos, skinPhotoFiles } from '../photos-store'
import type { SkinPhoto } from '../records'
import { AddCard } from './add-card'
import { CompareCard } from './compare-card'
import { type Chosen, type PhotoRow, pairOf, photoRows } from './photo-rules'
import { PhotoSheet } from './photo-sheet'
import { photoDate, photoName } from './photo-words'

/** Photos of the skin, for nobody else. */
export default function SkinPhotos() {
  const uid = useUserId()
  return <Photos key={uid} uid={uid} />
}

function Photos({ uid }: { uid: string }) {
  const load = useLoad(uid && `skin-photos:${uid}`, () => loadPhotos(uid), ['skin_photos'], 'skin-photos')
  useReadTogether(true)
  const [area, setArea] = useState('front')
  const [chosen, setChosen] = useState<Chosen>({})
  const [openId, setOpenId] = useState<string | null>(null)
  const photos = load.data?.state === 'ready' ? load.data.value : null
  const pair = photos && pairOf(photos, area, chosen)
  const header = <PageHeader title="Skin photos" eyebrow="Private to you" onBack={() => goBack('/skincare')} />

  if (load.data?.state === 'missing') {
    return (
      <ListPage<PhotoRow>
        header={header}
        load={load}
        data={[]}
        renderItem={null}
        above={
          <Card>
            <Soft text="Skin photos aren't ready on your account yet. They'll appear here soon." />
          </Card>
        }
      />
    )
  }
  return (
    <>
      <ListPage
        header={header}
        load={load}
        failed="Couldn't load your photos"
        data={photoRows(photos ?? [])}
        renderItem={({ item }) => <Row row={item} onOpen={(photo) => setOpenId(photo.id)} />}
        empty={{
          icon: 'camera-outline',
          title: 'No photos yet',
          subtitle: 'Your first one will show here, only for you.',
        }}
        above={
          <>
            <Note title="Only you can see these">
              <Soft text="They're stored in a private folder that only your account can open. They're never shared or shown to anyone else." />
            </Note>
            {photos && (
              <AddCard
                reload={load.reload}
                uid={uid}
                area={area}
                onArea={(next) => {
                  setArea(next)
                  setChosen({})
                }}
              />
            )}
            {photos && pair && (
              <CompareCard
                key={area}
                uid={uid}
                photos={photos}
                pair={pair}
                onChoose={(side, { id }) => setChosen({ ...chosen, [side]: id })}
              />
            )}
          </>
        }
        ListFooterComponent={photos && photos.length > 0 ? <DeleteAll photos={photos} /> : null}
      />
      <PhotoSheet photo={photos?.find(({ id }) => id === openId) ?? null} onClose={() => setOpenId(null)} />
    </>
  )
}

function Row({ row, onOpen }: { row: PhotoRow; onOpen: (photo: SkinPhoto) => void }) {
  return (
    <View>
      {row.month && <SectionLabel text={monthName(row.month)} />}
      <View style={styles.row}>
        {row.photos.map((photo) => (
          <Pressable
            key={photo.id}
            role="button"
            aria-label={`Photo from ${photoName(photo)}`}
            onPress={() => {
              tap()
              onOpen(photo)
            }}
            style={({ pressed }) => [styles.tile, pressed && styles.pressed]}
          >
            <PrivatePicture
              path={photo.smallPath ?? photo.path}
              files={skinPhotoFiles.files}
              memoryOnly
              caption={photoDate(photo)}
              style={styles.picture}
            />
          </Pressable>
        ))}
      </View>
    </View>
  )
}

function DeleteAll({ photos }: { photos: readonly SkinPhoto[] }) {
  const action = useAction()
  const count = photos.length
  const write = async () => {
    const left = await deletePhotos(photos)
    return left === 0 || `${left === 1 ? '1 photo' : `${left} photos`} couldn't be deleted. Try again.`
  }
  const ask = () =>
    confirmAction(
      count === 1 ? 'Delete your skin photo?' : `Delete all ${count} skin photos?`,
      "This can't be undone.",
      'Delete all',
      () => void action.run('all', write),
    )
  return (
    <View style={styles.end}>
      <LinkText
        tone="danger"
        label={action.busy ? 'Deleting…' : 'Delete all skin photos'}
        disabled={action.busy !== null}
        onPress={ask}
      />
      <ErrorLine text={action.error} />
    </View>
  )
}

const GAP = 6

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: GAP, marginBottom: GAP },
  // Three in a row, also where a row has fewer.
  tile: { width: '32%', flexGrow: 0, aspectRatio: 1, borderRadius: 12, overflow: 'hidden' },
  picture: { flex: 1 },
  pressed: { opacity: 0.7 },
  end: { alignItems: 'center', gap: 8, marginTop: 20 },
})
