/** What the agent says, and how its work reads. The chat shows it, which comes once the page rests: so does this door. */
export { accountText, asText } from "./monitors/work-words";
export { MerroProgress } from "./progress/progress";
export { MerroWorking } from "./progress/working";
export { MerroChat } from "./reply";
export { CorvaneSpeech } from "./speech/speech";
export { CorvaneSpeechWords } from "./speech/speech-words";
export { MERRO_LINES, NOTE_STATES, SIGNIN_LINES, UPDATE_LINE } from "./words/connection";
export { CorvaneJobWords } from "./words/job-words";
export { CorvanePlainWords } from "./words/plain-words";
