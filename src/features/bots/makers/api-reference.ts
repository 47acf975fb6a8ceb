import { settings } from '@/core/settings'

/** Where a bot's own program reaches the backend. A build that doesn't name the address shows the path alone. */
export const apiBase = (address = settings.botApiUrl) => `${address.replace(/\/+$/, '')}/functions/v1/bot-api`

/** What a maker's program has to know. */
export const apiReference = () => `POST ${apiBase()}/<method>
Authorization: Bearer <token>
JSON, or a multipart form to send a file. Telegram's method names.

Messages: sendMessage {chat_id, text, reply_markup, reply_to_message_id}, sendPhoto {chat_id, photo, caption}, sendDocument {chat_id, document, caption}, editMessageText {chat_id, message_id, text, reply_markup}, editMessageCaption, editMessageReplyMarkup, deleteMessage {chat_id, message_id}, sendChatAction {chat_id, action: "typing"}.
photo and document: upload the file itself, up to 10 MB (links to files aren't accepted). Photos are JPEG, PNG, WebP or GIF; documents can also be PDF.
reply_markup: {inline_keyboard: [[{text, callback_data}]]}, {keyboard: [["Yes", "No"]], one_time_keyboard: true} for quick replies, or {remove_keyboard: true}.
Button taps: answerCallbackQuery {callback_query_id, text, show_alert}; the text shows as a short note.
Also: getMe, getChat {chat_id}, setMyCommands {commands: [{command, description}]} (the "/" menu), getMyCommands, getUpdates {offset, timeout}.
Updates: message (with reply_to_message), edited_message, callback_query. Read them with getUpdates; webhooks for bots aren't on yet.
A bot writes only to people who opened its chat. Up to 30 calls a second per bot, 3 uploads at a time and 200 MB of files a day. New bots send up to 200 messages a day in their first week.`
