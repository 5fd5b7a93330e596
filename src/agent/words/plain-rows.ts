import settings from "./plain-words.settings.json";

/** A pattern without capturing groups, and the plain words for what it matches. */
export type Row = readonly [pattern: string, words: string];

/** The surveyor's words beside which "rebase" is a surveyor's too. */
export const SURVEY =
  "(?:bearings?|meridian|grid|true north|magnetic|datum|state plane|NAD|coordinates|basis of bearings?)";

const B = "[ \\t]+";
const literal = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
const anyOf = (words: readonly string[]): string => `(?:${words.map(literal).join("|")})`;
const word = (pattern: string): string => `\\b${pattern}\\b`;
const spaced = (...words: string[]): string => word(words.join(B));

// A command with its interpreter, its folder and its arguments, all of which go. Unbounded, the folder would be tried
// again from every letter of a long unbroken text.
const [scripting, snake] = settings.interpreters.map(literal);
const CMD = `(?:(?:${scripting}|${snake}3?)${B})?(?:[^\\s\`'"]{0,199}/)?`;
const DOUBLE = '"[^"\\n]*"';
const SINGLE = "'[^'\\n]*'";
const PLAIN = "[^\\s`'\"]";
const ARGUMENT = [
  `--?[A-Za-z][\\w-]*(?:=\\S+|${B}(?:${DOUBLE}|${SINGLE}|(?!-)${PLAIN}+))?`,
  DOUBLE,
  SINGLE,
  `${PLAIN}*[/=]${PLAIN}*`,
  "[\\w.-]+\\.(?:chain|deedmap|json|txt|pdf|md)\\b",
  "[A-Z]+\\d[\\w-]*",
  "\\d[\\w./-]*",
].join("|");
const ARGS = `(?:${B}(?:${ARGUMENT}))*`;
const command = (pattern: string): string => `${CMD}${pattern}\\b${ARGS}`;
const SUBCOMMAND = "[a-z][\\w-]*";

const { ruling, helpers, framework } = settings;
const rulingTool = literal(ruling.command);
const helpersTool = `${helpers.command.map(literal).join("[-_]")}(?:\\.py)?`;
const chainTool = literal(settings.chain);
const script = (name: string) => command(`(?<![\\w.-])${name}(?![\\w-])`);

const COMMANDS: Row[] = [
  [command(`${rulingTool}${B}${literal(ruling.neighbors)}`), "a ruling on the neighboring parcels"],
  [command(`${rulingTool}(?:${B}${anyOf(ruling.others)})?`), "a ruling"],
  [command(`${helpersTool}${B}${literal(helpers.start)}`), "handing a parcel to a helper"],
  [command(`${helpersTool}${B}${literal(helpers.assessor)}`), "the assessor's lookup"],
  [command(`${helpersTool}${B}${anyOf(helpers.close)}`), "closing a helper's task"],
  [command(`${helpersTool}${B}${literal(helpers.notes)}`), "my helpers' notes"],
  [command(`${helpersTool}(?:${B}${SUBCOMMAND})?`), "my helpers"],
  [command("merro-[a-z][\\w-]*"), "my tools"],
  [command(`${chainTool}${B}line${B}rebase`), "setting where the lot was carved out"],
  [command(`${chainTool}${B}join`), "joining the lots"],
  [command(`${chainTool}${B}merge`), "merging the lots"],
  [command(`${chainTool}${B}split`), "splitting the lot"],
  [command(`${chainTool}(?:${B}${SUBCOMMAND})?`), "the chain of title"],
  [command(literal(settings.deed)), "filing the deed"],
  [command(literal(settings.draft)), "Merro's Drafter"],
  [command(anyOf(settings.maps)), "the map lookup"],
  [script(anyOf(settings.scripts)), "my tools"],
  [script("[\\w-]+\\.py"), "my tools"],
];

// A root counts wherever it stands. A path's full stop or colon at its end is the sentence's.
const LETTER = "[^\\s`'\"),;]";
const ROOT = "(?:/(?:opt|run|data|var|tmp|etc|home|usr)|~(?=/[A-Za-z._]))/";
/** With the slash before it, as the page itself names files to the agent. */
const FOLDER = `(?:(?<!\\w)/|(?<!\\w))${anyOf(settings.folders)}/`;

const inPath = (folder: string): Row[] => [
  [`${folder}${LETTER}*\\.deedmap\\b`, "the project's map"],
  [`${folder}${LETTER}*\\.chain\\b`, "the chain of title"],
  [`${folder}${LETTER}*[^\\s\`'"),;.:]`, "a file"],
];

const fileName = (ending: string) => `(?<![\\w/.-])[\\w-]+(?:\\.[\\w-]+)*\\.${ending}\\b`;

const FILES: Row[] = [
  ...inPath(ROOT),
  ...inPath(FOLDER),
  [fileName("deedmap"), "the project's map"],
  [fileName("chain"), "the chain of title"],
];

const ARTICLES =
  "the The a A my My your Your this This that That its Its another Another these These those Those".split(" ");
/** By its letters alone, and each of a fixed width: other languages' patterns can look back no other way. */
const after = (articles: readonly string[]): string => `(?:${articles.map((one) => `(?<=${one} )`).join("|")})`;
const THE = `(?:\\b[Tt]he${B})?`;
const followed = (words: string): string => `(?=${B}(?:${words})\\b)`;
const unlessFollowed = (words: string): string => `(?!${B}(?:${words})\\b)`;

const REFUSES =
  "refused|refuses|blocked|blocks|stopped|stops|held|holds|says|said|won't|will|didn't|did|doesn't|let|lets";
const SKILL_OF = "of|in|at|with|and|for";
const SWARM_OF = "of|in|on|at|near|by|over|under|from|around|that|which";
const GOES_ON = "and|but|to|with|so|then|first|again|instead|before|after|because";
const CRON = "(?:cron|Cron|CRON)";

const MACHINERY: Row[] = [
  [word(anyOf(settings.noteFiles)), "my notes"],
  [word(literal(settings.guideFile)), "my guide"],
  [`${THE}\\b(?:${anyOf(settings.guides)}|${literal(settings.guideFolder)}/[\\w-]+)(?:${B}skill)?\\b`, "my guide"],
  [`${after(ARTICLES)}skill\\b${unlessFollowed(SKILL_OF)}`, "guide"],
  [`${after(ARTICLES)}skills\\b${unlessFollowed(SKILL_OF)}`, "guides"],
  [
    `(?:${spaced(literal(framework.hook), "hooks?")}|${after(ARTICLES.slice(0, 14))}hook\\b${followed(REFUSES)})`,
    "safety check",
  ],
  [word(`${CRON}-\\d+`), "a helper"],
  [spaced(CRON, "(?:workers|helpers)"), "helpers"],
  [spaced(CRON, "(?:worker|helper)"), "helper"],
  [spaced(CRON, "(?:jobs|runs|sessions)"), "helper runs"],
  [spaced(CRON, "(?:job|run|session)"), "helper run"],
  [spaced(CRON, "mode"), "helper mode"],
  [word("crons"), "helpers"],
  [word("cron"), "helpers"],
  [spaced("vision", "tool"), "image reader"],
  [spaced("tool", "calls?"), "steps"],
  [`(?:${word(literal(framework.code))}|${spaced("[Tt]he", "terminal", "(?:tool|command|call)s?")})`, "a step"],
  [`${spaced("(?:in|from|on)", "the", "terminal")}(?=[ \\t]*(?:[.,;:)!?]|$)|${B}(?:${GOES_ON})\\b)`, "on my side"],
  [
    `${THE}\\b${literal(framework.name)}(?:'s)?${B}(?:gateway|agent|approval(?:${B}gate)?|config|session|tool)s?\\b`,
    "my tools",
  ],
  [spaced("system", "prompts?"), "my guide"],
  [`${THE}\\b[Dd]ecider(?![\\w-]|\\.\\w)(?:${B}gate\\b|[ \\t]*\\(gate\\))?`, "my review step"],
  [`${THE}(?:\\bCorvane's${B})?${word("auto-?check")}`, "Corvane's check"],
  [`${THE}${spaced("(?:helper|worker|task)", "queue")}`, "my helpers' list"],
  [`${THE}${spaced("rebase", "(?:test|check)")}`, "the check"],
  [spaced("[Tt]he", "swarm", "boards?"), "my helpers' notes"],
  [`${THE}${spaced("helper", "boards?")}`, "my helpers' notes"],
  [spaced("held", "helpers"), "waiting helpers"],
  [spaced("held", "helper"), "waiting helper"],
  [spaced("file", "tasks"), "filings"],
  [spaced("file", "task"), "filing"],
  [spaced("back", "(?:in|into)", "the", "queue"), "back on my helpers' list"],
  [word("[rR]-[0-9a-f]{8}"), "the registry's saved steps"],
  [`${spaced("[Tt]he", "swarm")}${unlessFollowed(SWARM_OF)}`, "my team"],
];

const MOVED = [
  ["rebased", "moved"],
  ["rebases", "moves"],
  ["rebasing", "moving"],
  ["rebase", "move"],
  ["Rebased", "Moved"],
  ["Rebases", "Moves"],
  ["Rebasing", "Moving"],
  ["Rebase", "Move"],
] as const;

/** What follows the word where it is a line's that is moved. */
const A_LINE = [
  `${B}(?:it|them)\\b`,
  `${B}(?:the${B})?[\\w' -]{0,40}?\\blines?\\b`,
  `${B}[A-Za-z]{1,4}\\d[\\w-]*\\b`,
  "[^.\\n]{0,60}\\bonto\\b",
].join("|");

const REBASES: Row[] = [
  ...MOVED.map(([rebased, moved]): Row => [`${word(rebased)}${unlessFollowed("of")}(?=${A_LINE})`, moved]),
  ...MOVED.map(([rebased, moved]): Row => [`${word(rebased)}(?![^.\\n]{0,40}\\b${SURVEY}\\b)`, moved]),
];

/** In order: where several match at one place, the first wins. A server that cleans the same words keeps the same rows. */
export const RULES: readonly Row[] = [...COMMANDS, ...FILES, ...MACHINERY, ...REBASES];
