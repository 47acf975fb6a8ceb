import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { failed } from '@/core/data/answer'
import { toStoredChatMedia } from '@/core/files/chat-media'
import { forgetKeptPhoto, keepPhotoForLater } from '@/core/files/kept-photos'
import { NOT_READ, showsPicture } from '@/core/files/photo-store'
import { uploadChatImage } from '@/core/files/photos'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { MEMBER_HINT_THOUGHT } from '@/features/communities/names'
import { useComposer } from '@/features/communities/shared/use-composer'
import { lostPhotos, pickPhotos } from '@/platform/photos'
import { ExpressionSheet, useGifsReady } from '@/ui/emoji/expression-sheet'
import { klipyShared } from '@/ui/emoji/klipy'
import { encodeRich, parseRich } from '@/ui/emoji/rich-media'
import { RichMediaView } from '@/ui/emoji/rich-media-view'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { LocalPicture } from '@/ui/local-picture'
import { toast } from '@/ui/motion/toast'
import { Card, Chip, PrintedButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ErrorLine, Soft, TextBox } from '@/ui/screen-kit'
import { MemberToggle } from '@/ui/theme-kit'
import { addThought } from './thoughts-store'

const NO_PHOTO = 'thought:photo'
/** A photo of the phone, or what `encodeRich` says of a GIF or sticker: never both. */
const EMPTY = { text: '', photo: null as string | null, rich: null as string | null, anon: false }

type Props = { uid: string; autoFocus: boolean }

/** Where one thinks aloud: a few words, with a picture or without a name. */
export function ThoughtComposer({ uid, autoFocus }: Props) {
  const look = useNotebook()
  const withGifs = useGifsReady(true)
  const [picking, setPicking] = useState(false)
  /** A photo that is there already needn't go up again. */
  const uploaded = useRef<{ uri: string; path: string } | null>(null)
  const composer = useComposer({
    uid,
    table: 'thoughts',
    key: `wendlow:thoughts:draft:${uid}`,
    initial: EMPTY,
    standsByList: true,
    failed: { [NO_PHOTO]: 'The photo did not upload. Your words are safe here. Try again.', otherwise: NOT_POSTED },
    send: async (id, { text, photo, rich, anon }) => {
      if (photo && uploaded.current?.uri !== photo) {
        const path = await toStoredChatMedia(await uploadChatImage(photo, uid))
        if (!path) return failed('refused', NO_PHOTO)
        uploaded.current = { uri: photo, path }
      }
      return addThought(id, { uid, text, picture: (photo ? uploaded.current?.path : rich) ?? null, anon })
    },
  })
  const { words, change, sending } = composer
  const { photo, rich, anon } = words
  const hasPicture = !!photo || !!rich

  const place = `thoughts:${uid}`
  const takePhoto = async (uri: string) => {
    const kept = await keepPhotoForLater(uid, uri)
    change({ photo: kept, rich: null })
    if (photo && photo !== kept) void forgetKeptPhoto(photo)
  }
  const restore = useRef(takePhoto)
  useEffect(() => {
    void lostPhotos(place).then(([lost]) => lost && restore.current(lost.uri))
  }, [place])

  const pickPhoto = async () => {
    const [picked] = await pickPhotos({ quality: 0.85, place }).catch(() => [])
    if (picked && !showsPicture(picked)) toast.show({ text: NOT_READ })
    else if (picked) await takePhoto(picked.uri)
  }
  const dropPicture = () => {
    tap()
    if (photo) void forgetKeptPhoto(photo)
    change({ photo: null, rich: null })
  }
  const post = async () => {
    const media = parseRich(rich)
    const shared = () => {
      if (media?.provider === 'klipy') klipyShared(media.kind === 'gif' ? 'gifs' : 'stickers', media.slug)
    }
    // It is drawn until the page shows the thought.
    if ((await composer.send({ after: shared })) && photo) void forgetKeptPhoto(photo)
  }

  return (
    <Card style={styles.card}>
      <Text role="heading" aria-level={2} style={face(look, 'bold', 17, { lineHeight: 23 })}>
        What's on your mind?
      </Text>
      {hasPicture && (
        <View style={styles.picture}>
          {photo && <LocalPicture uri={photo} style={styles.photo} onGone={dropPicture} />}
          {rich && <RichMediaView value={rich} maxWidth={120} />}
          <Pressable
            role="button"
            aria-label="Remove"
            hitSlop={10}
            disabled={sending}
            onPress={dropPicture}
            style={[styles.remove, { backgroundColor: look.ink }]}
          >
            <Icon name="close" size={14} color={look.page} />
          </Pressable>
        </View>
      )}
      <TextBox
        multiline
        autoFocus={autoFocus}
        editable={!sending}
        value={words.text}
        onChangeText={(text) => change({ text })}
        placeholder="Share a quick thought…"
        maxLength={500}
      />
      <Soft size={13} text="Everybody on Wendlow can read your thoughts, also when your account is private." />
      <View style={styles.row}>
        <Chip icon="image-outline" label="Photo" disabled={sending || anon} onPress={pickPhoto} />
        <Chip
          icon="happy-outline"
          label={withGifs ? 'GIF' : 'Sticker'}
          disabled={sending || anon}
          onPress={() => setPicking(true)}
        />
        <PrintedButton
          small
          icon="arrow-up-circle"
          label="Post"
          loading={sending}
          disabled={(!words.text.trim() && !hasPicture) || (anon && hasPicture)}
          onPress={post}
          style={styles.post}
        />
      </View>
      <MemberToggle
        on={anon}
        onChange={(on) => change({ anon: on })}
        note={
          !anon
            ? undefined
            : hasPicture
              ? 'Posts as a member are words only. Remove the picture to post this way.'
              : MEMBER_HINT_THOUGHT
        }
      />
      <ErrorLine text={composer.error} />
      <ExpressionSheet
        visible={picking}
        allow={['gifs', 'stickers']}
        onClose={() => setPicking(false)}
        onEmoji={() => {}}
        onPick={(media) => {
          if (photo) void forgetKeptPhoto(photo)
          change({ photo: null, rich: encodeRich(media) })
        }}
      />
      {composer.termsSheet}
    </Card>
  )
}

const NOT_POSTED = 'Not posted. Your words are safe here. Try again.'

const styles = StyleSheet.create({
  card: { gap: 12 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  post: { marginLeft: 'auto' },
  picture: { alignSelf: 'flex-start' },
  photo: { width: 84, height: 84, borderRadius: 12 },
  remove: {
    position: 'absolute',
    top: -6,
    right: -6,
    width: 24,
    height: 24,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
