import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ANIMATED } from '@/ui/emoji/animated'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import { EmojiOnly } from '@/ui/emoji/big-emoji'
import type { Pane } from '@/ui/emoji/expression-picker'
import { ExpressionSheet } from '@/ui/emoji/expression-sheet'
import { HeartPop } from '@/ui/emoji/heart-pop'
import { notoEmoji } from '@/ui/emoji/keys'
import { LegacyEmojiPicker } from '@/ui/emoji/legacy-picker'
import { ReactionPill, reactionLanded } from '@/ui/emoji/reactions'
import { encodeRich } from '@/ui/emoji/rich-media'
import { RichMediaView } from '@/ui/emoji/rich-media-view'
import { EmojiPicker, EmojiTile } from '@/ui/emoji-kit'
import { Card, Chip, QuietButton } from '@/ui/notebook-kit'
import { nothing, Piece } from './frame'

/** Everything that draws or picks emoji, stickers and GIFs. */
export default function EmojiGallery() {
  return (
    <View>
      <Moving />
      <Messages />
      <Reactions />
      <Posted />
      <Pickers />
    </View>
  )
}

function Moving() {
  const [play, setPlay] = useState(1)
  return (
    <>
      <Piece name="Animated emoji" row>
        {Object.keys(ANIMATED).map((code) => (
          <AnimatedEmoji key={code} emoji={notoEmoji(code)} size={46} playKey={play} />
        ))}
      </Piece>
      <Piece name="Small, still, without an animation" row>
        <AnimatedEmoji emoji="🔥" size={18} playKey={play} />
        <AnimatedEmoji emoji="🔥" size={32} play={false} />
        <AnimatedEmoji emoji="📝" size={32} />
        <AnimatedEmoji emoji="🎡" size={64} />
        <QuietButton label="Play again" onPress={() => setPlay(play + 1)} />
      </Piece>
      <Piece name="Emoji tile" row>
        {['👣', '🖤', '🌙', '📖'].map((emoji) => (
          <EmojiTile key={emoji} emoji={emoji} />
        ))}
        <EmojiTile emoji="🎓" size={48} />
      </Piece>
    </>
  )
}

function Messages() {
  return (
    <Piece name="A message of emoji">
      <EmojiOnly text="🎉" id="gallery-1" fresh />
      <EmojiOnly text="🔥 🔥" id="gallery-2" />
      <EmojiOnly text="😂👏🏽🥲" id="gallery-3" />
    </Piece>
  )
}

function Reactions() {
  const [mine, setMine] = useState(false)
  const [hearts, setHearts] = useState(0)
  const react = () => {
    setMine(!mine)
    if (!mine) reactionLanded('gallery', '❤️')
  }
  return (
    <>
      <Piece name="Reactions" row>
        <ReactionPill id="gallery" emoji="❤️" count={mine ? 4 : 3} mine={mine} onPress={react} />
        <ReactionPill id="gallery" emoji="👍🏽" index={1} onPress={nothing} />
        <ReactionPill id="gallery" emoji="😂" index={2} count={128} onPress={nothing} />
        <ReactionPill id="gallery" emoji="🌱" index={3} mine size={22} onPress={nothing} />
      </Piece>
      <Piece name="A double tap">
        <Card>
          <QuietButton label="Pop a heart" onPress={() => setHearts(hearts + 1)} />
          <HeartPop trigger={hearts} />
        </Card>
      </Piece>
    </>
  )
}

function Posted() {
  return (
    <Piece name="Posted stickers and GIFs">
      <RichMediaView value="sticker:noto:1f97a" />
      <RichMediaView value="gif:new-provider:1" />
      <RichMediaView value="sticker:noto:1f600" />
    </Piece>
  )
}

const SHEETS: Record<string, Pane[]> = {
  'All three': ['emoji', 'gifs', 'stickers'],
  'GIFs and stickers': ['gifs', 'stickers'],
  'Stickers only': ['stickers'],
}

function Pickers() {
  const [picked, setPicked] = useState('')
  const [posted, setPosted] = useState('')
  const [open, setOpen] = useState('')
  return (
    <>
      <Piece name={`The sheet of a composer ${picked}`} row>
        {Object.keys(SHEETS).map((name) => (
          <Chip key={name} label={name} onPress={() => setOpen(name)} />
        ))}
        {posted !== '' && <RichMediaView value={posted} />}
      </Piece>
      {Object.entries(SHEETS).map(([name, allow]) => (
        <ExpressionSheet
          key={name}
          visible={open === name}
          onClose={() => setOpen('')}
          onEmoji={(emoji) => setPicked(picked + emoji)}
          onPick={(media) => setPosted(encodeRich(media))}
          allow={allow}
        />
      ))}
      <Piece name="The panel in a screen">
        <EmojiPicker onPick={(emoji) => setPicked(picked + emoji)} style={styles.panel} />
      </Piece>
      <Piece name="The small picker">
        <LegacyEmojiPicker onPick={(emoji) => setPicked(picked + emoji)} initialCategory="nature" />
      </Piece>
    </>
  )
}

const styles = StyleSheet.create({ panel: { borderRadius: 16, height: 360 } })
