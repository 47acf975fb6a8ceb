import type { TextStyle } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { type Piece, splitMentions } from '@/features/circles/chat/mentions'

type Props = {
  content: string
  /** The usernames that count, in lower case. */
  known: ReadonlySet<string>
  /** The reader's own. */
  me?: string
  /** The reader has written it. */
  own: boolean
  style: TextStyle
}

/** Each piece with where it begins, which tells it from another mention of the same member. */
function placed(pieces: Piece[]) {
  let end = 0
  return pieces.map((piece) => {
    end += piece.text.length
    return { ...piece, at: end - piece.text.length }
  })
}

/** A message's words, with the members that they name set off. */
export function MentionText({ content, known, me, own, style }: Props) {
  const look = useNotebook()
  return (
    <Text style={style}>
      {placed(splitMentions(content, known)).map(({ text, mention, at }) => {
        if (!mention) return text
        const mark = look.isNight ? look.raised : look.amberTint
        const colours = { color: own ? look.ink : look.amberText, ...(mention === me && { backgroundColor: mark }) }
        return (
          <Text key={at} style={face(look, 'bold', 15, { lineHeight: 21, ...colours })}>
            {text}
          </Text>
        )
      })}
    </Text>
  )
}
