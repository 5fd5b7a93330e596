// What searches for records are made of, in words. A box leaves the page with its value when each word of its label stands
// here, so a word that is missing costs a lesson its value: add it to its line. Plurals and run-together names ("docnum")
// are understood; the labels of other languages stand beside the English ones.

/** What every record has: nobody signs in or pays with these. They leave also where a form asks who somebody is. */
const RECORD = `
  book bk volume vol liber libro tomo livre libre band folio page pg pagina página seite blatt
  instrument inst instr document doc documento dokument deed acte escritura urkunde akte mortgage lien
  docket case plan plat map mapa mappe mappale karte block blk lot sheet
  parcel parcela parcelle parzelle particella perceel flurstück flurstueck flur gemarkung polígono poligono finca
  cfn apn arn ain gpin ppin upin pid mbl mblu sbl bbl tmk tms parid altkey
  grantor grantee mortgagor mortgagee otorgante township twp tshp range rng
`;

/** What else only records have, or where they are kept. */
const KEPT = `
  leaf register roll reel film microfilm microfiche fiche frame image img exposure
  easement covenant recordation reception recording entry filing afn auditor marginal reference ref related associated
  cross
  indexing indexed cause matter style probate estate will decedent deceased testator testatrix executor administrator
  heir
  ward guardian conservator petition petitioner respondent plaintiff defendant appellant appellee debtor creditor
  judgment judgement trustee
  planche lageplan drawing dwg foglio feuille plano cabinet cab drawer hanger slide slot tube rack
  atlas quad quadrangle survey surveyor surveyed cartographer mapmaker engraver draftsman engineer drawn lithographer
  contour projection datum coverage scale baseline base
  cadastre cadastral cadastrale catastro catastral inmueble immeuble prop ncb strap geo schedule assessor appraisal
  abstract tract arb rancho patent patentee warrantee warrant allotment allottee reservation
  lessor lessee assignor assignee vendor vendee buyer seller purchaser comprador vendedor verkäufer käufer acquéreur
  vendeur
  owner ownership propietario propriétaire proprietario eigentümer titular proprietor
  subdivision subdiv subdivisión condominium condo meridian quarter qtr aliquot homestead
  accession acc inventory manuscript collection fonds finding repository shelf shelfmark callnumber
  monument benchmark marker corner geodetic well log driller
  locator locater layout plot gravesite serial route highway station milepost railroad turnpike canal drain drainage
  ditch
  jacket domicile fiduciary minor orphan guardianship bond locus situs memorandum memorial decree ctf sasine minute
  ledger
  lender borrower beneficiary trustor lienholder covenantor abutter taxpayer householder household landowner licensee
  headright league labor porción scrip government govt principal fraction trs plss chainman governor quitrent militia
  sanborn plate negative depicted donor contributor provenance enumeration census regiment directory valuation
  granter disponee abridgement auctioneer swis crfn dedication replat affidavit premise seam colliery benefice
  incumbent
  waterway sewer manhole contract asbuilt easting northing
  enclosure inclosure tithe apportionment manor manorial barony burgh townland crown strata deposited dealing portion
  seigneurie concession expropriation arpent designation désignation cote napoléonien
  grundbuch grundbuchamt amtsgericht zähler nenner bruksnummer matrikelnummer fastighet gårdsnummer matrícula cartório
  inscrição
  comarca referencia bloque escalera planta puerta
  chart hydrographic sounding nautical topographic topo bathymetric geological geologic soil hachure cartouche
  neatline
  inset toponym gazetteer isoline hypsometric planimetric orthophoto photogrammetry stereo mosaic
  lidar flightline outlot inlot platted resubdivision lotting unorganized gore codicil
  legatee legacy bequest devise devisee distributee intestate testate administration adjudication
  appraisement dower curtesy partition curator tutorship curatorship succession interdiction surrogate
  chancery equity ejectment foreclosure lispendens pendens
  assignment subordination modification quitclaim conveyance conveyor conveyee transferor transferee
  surety obligor obligee indenture feoffment sublease leasehold leaseholder freehold freeholder
  copyhold ratepayer vestry glebe terrier tithing perambulation metes bounds bounded abutting abuttal
  adjoining adjacent adjoiner perch rod variation declination bearing azimuth traverse courses rentroll
  cartulary charter deedbox muniment estreat escheat ipm inquisition customal extent assessee assessors taxable
  abatement appeal equalized equalised cama rateable hereditament drafter delineator
  lithograph photostat blueprint mylar vellum sepia tracing aperture ozalid facsimile culvert sewerage
  hydrant watermain gatebox pavement curb sidewalk bikeway gradeline rightofway condemnation
  condemnee eminent viewers preemption homesteader entryman scripee swamp cession rancheria
  expediente diseño diligencias placer claimant relocation millsite amended adit decreed appropriator
  appropriative ditches headgates acequia reservoirs registrar conservateur hypothèque hypothecaire hypothécaire
  inscription minutier répertoire grundstück grundbuchblatt grundbuchbezirk eigentum
  liegenschaft liegenschaftsbuch riss vermessung katasteramt katasternummer partita intestato intestatario
  trascrizione iscrizione conservatoria catasto fabbricati terreni asiento inscripción inscripciones registral hoja
  anotación protocolo notaría escribano legajo fojas ficha averbação averbamento conservatória artigo matriz prédio
  predial aantekening kadaster leggerartikel perceelnummer ejerlav matr lodsnummer tinglysning gnr bnr gård
  kiinteistö tilan
  complainant orator oratrix libellant libellee relator garnishee appraiser riparian littoral mudflat tidewater stopes
  triangulation hypsography isobath graticule quadrat seigneury arrière cens lods feoffor feoffee donee settlor
  remainderman remainder reversion reversioner escheator tps
  conveyed declaration interred docketed delinquent watercourse torrens cob mob cpr ros testamentary abandonment linc ats
  patented unpatented verdict perambulated turnout commissioner excise custodial deeded letting stamping formation
  servitude usufruct royalty spud chainage condemnor vesting severance unitized lodged enregistered encumbrance
`;

/** Who is searched for. In a form that may be an order, these are its owner's. */
const PERSON = `
  name whom lname fname mname nm last first middle surname forename given family initial mi suffix prefix maiden alias
  aka company business corporation
  corp firm entity organization organisation party person individual people spouse husband wife groom bride father
  child
  client contractor architect photographer occupier tenant resident veteran judge attorney
  nombre apellido nom prénom prenom nachname vorname familienname nome cognome sobrenome naam achternaam voornaam
  razón razon social
  party1 party2 head widow widower relict consort kinsman man
  woman clan tribe tribal chief colonel soldier sailor pensioner minister rector vicar clergyman parson builder
  mason carpenter landlord lord lady earl duke esquire gent yeoman planter farmer merchant trader llc inc ltd editor
  compiler illustrator draughtsman draughter sponsor artist scribe witnesses deponent affiant justice
  magistrate
  who whose institution organiser organizer
`;

/** Where it lies. */
const PLACE = `
  street st str road rd avenue ave lane address addr house door building bldg unit apartment apt suite direction
  directional
  town city village hamlet suburb shire municipality muni borough boro county parish state province country district
  ward precinct hundred
  neighborhood neighbourhood nbhd community location place locality area region zone zoning zip postal postcode island
  lake
  river pond stream brook watershed basin harbor port mountain valley forest park campus site
  calle municipio provincia población poblacion distrito ciudad rue commune canton département departement lieu dit
  ville voie
  circonscription foncière fonciere strasse straße hausnummer gemeinde ort ortsteil kreis bezirk via comune provincia
  città citta
  rua cidade concelho freguesia gemeente straat huisnummer plaats
  latitude longitude lat lon long lng north south east west northing easting coordinate bounding x y where
  locale vicinity environs territory theater continent ocean sea bay cove creek run branch slough marsh meadow hill
  hollow ridge gap neck point cape ferry landing wharf pier dock intersecting blockface premises homeowner heading
  latlong utm spcs plane wgs epsg srid polygon riding wapentake hundredal rape lathe soke liberty deanery archdeaconry
  diocese glen strath croft farm ranch plantation factory schoolhouse depot yard plaza terrace circle drive
  dr blvd boulevard pkwy parkway hwy pike loop trail alley crescent close mews avenida av carretera paseo barrio
  colonia sector manzana quartier hameau arrondissement région allée impasse chemin gasse platz weg allee stadt
  landkreis bundesland frazione località piazza viale corso bairro travessa praça estrada wijk provincie postleitzahl
  plz cap cp
`;

/** When it was made, and whatever else tells one record from another. */
const OTHER = `
  date year month day decade century period era time recorded received signed executed dated filed sold sale published
  issued
  made built died death buried burial marriage married created flown proved granted approved from to thru through
  until till since after
  before between begin beginning start starting end ending earliest latest
  fecha desde hasta año mes día dia année annee du au datum von bis jahr data ano jahrgang
  type kind category class subclass group status role side series section sec division part phase stage addition addn
  annex
  exhibit item box folder file original copy old new current historic historical prior previous chain
  title subject topic author creator maker publisher printer project job bid discipline trade addendum spec
  specification
  language edition format media medium material genre size revision rev description desc legal remark note comment
  caption
  keyword term text phrase word content full anywhere any all both either exact fuzzy soundex partial match whole
  wildcard
  consideration amount price value assessed assessment acre acreage minimum maximum min max low high land use style
  stories story bedroom bathroom living sqft square foot feet flood school tax
  cemetery grave church court notary notaire notario notar clerk office registry recorder archive library museum
  agency
  authority department utility line mile mine mineral oil gas lease timber bridge road dam tower
  letter string display exclude narrow refine within sound fee stamp bill week interval prepared
  developer development consultant permit ordinance resolution variance hearing agenda article meeting board vote
  conservation restriction association hoa decal frontage depth parent fire special taxing levy redemption auction
  sheriff
  civil action disposition judicial sequence seq sfx suf alpha intersection nearest landmark radius distance layer
  theme grid tile
  flight strip photo circa transcription right source piece former interment tombstone war occupation post gross
  finished
  registration registered looking grant trust solicitation planning garage timeshare mill rural municipal home mobile
  license licence
  holder grand poll secondary secondaire kadastrale vía tome
  geographic hollinger tie cultivation corner writ priority diversion way work fr dt dte typ yr cd what when running
  council set opening general scope physical purpose vacated nominal return spine
  inclusive neighbor neighbour kin witness before acknowledged
  certificate cert record property real quick simple advanced basic index indexe direct reverse sort order per result
  show
  tipo naturaleza clase art typ nature objet sección seccion sección abschnitt section sectie subalterno
  q query search find look lookup up srch buscar búsqueda busqueda recherche rechercher suche suchen suchbegriff
  stichwort ricerca
  cerca pesquisa zoek zoeken
  fiscal biennium quarterly annual yearly regnal millennium vintage age aged opened closed open closing commenced
  concluded effective expired notarized delivered entered logged scanned imaged digitized updated modified uploaded
  added posted qualifier modifier variant spelling spelled phonetic metaphone proximity near nearby
  around inside outside overlap overlapping report petitioned against favor favour versus vs pending outcome ruling
  opinion motion pleading complaint brief architectural architecture common popular local official alternate
  alternative primary main major heritage nomination significance condition stock quality colour color tone dimension
  width height length orientation portrait landscape bleed count total quantity estimated actual appraised market net
  worth cost rent hectares roods perches sqm metre meter inches inch cubic cfs gpm recto verso gathering
  quire codex bundle packet portfolio tray stack aisle oversize rolled flat view thumbnail preview digital
  digitised scan pdf tiff jpeg microform print printed handwritten typed try tell describe explore anything
  everything something hit matches also fewer less than least most greater paper newspaper gazette journal column
  headline notice advertisement bus rail subway siding spur trestle tunnel viaduct crossing vegetation crop woodland
  pasture arable tillage orchard garden waste moor heath fixture fittings heating roof wall exterior interior basement
  attic pool deck porch shed barn outbuilding bath construction foundation classification classified usage
  occupancy vacancy vacant improved unimproved undeveloped tributary mouth headwaters outlet inlet flow subtype
  supertype subseries subfonds subgroup subdistrict subarea sublocality ascending descending alphabetical
  chronological
  relevance newest oldest last_
  transfer transferred release purchase accounting commitment profile feature award fine taking warranty link pole
  grade rate rental relief discharge satisfaction surplus tutor bureau study étude nota gauge hearth allowance
  execution attachment bargain deel radiation row lode linen bounty shaft treaty damages level elevation exempt
  exemption
  contributing widening widened adopted sketch thumb hanging equal span situate situated adoption discontinued
  discontinuance accepted acceptance abandoned alteration altered relocated realignment monumented found tied computed
  compiled certified attested sworn enrolled folded loose unbound fragile online availability holdings consortium
  master second secured due structure container baptism baptised baptized abode limit insert issue insured laid lies lying
  sounded moderator designer dedicator carrier residence held installer water over carry representative enslaver enslaved lienor bailiff
  abstracter engraver wharfinger platted surveyed drawn drafted owned occupied resided affected served serving
  occasion event reason grantable numbered lettered named called known formerly nee unnamed untitled undated
`;

/** Words that say nothing by themselves. */
const FILLER = `
  a an the of in on at for by with or and s e g eg ex example like such as is it its if then this that your please
  enter type choose
  select pick specify provide fill leave blank empty optional required only more one two three step number no nr num
  nbr n numero
  número numéro nummer id identifier mm dd yy yyyy format contain contains with field input criteria criterion option
  filter
  include including code what are our here these call aid pre post co sub rec de la le les del der die das des el los
  las du da do di l et und o ou oder het van
  could can may does not don t without into onto over under upon using used each every other another same want need
  know see below above following info information details entire complete short mandatory req opt etc ie must
  about should separate separated comma space dash dashes slash hyphen digits characters chars zeros leading trailing
`;

/** What those who write pages put before a box's name. */
const PREFIXES =
  /\b(?:ctl\d+|ctrl|main|content|placeholder|cph|body|panel|form|frm|search|txt|tbx?|ddl|cbo|lst|sel|fld|input|val(?:ue)?)(?=[\W_\d]|\p{Lu}|$)/gu;

const singular = (word: string): string =>
  word
    .replace(/ies$/, "y")
    .replace(/(?<=x|ss|[cs]h)es$/, "")
    .replace(/(?<=[^s]{3})s$/, "");
const table = (words: string): ReadonlySet<string> => new Set(words.trim().split(/\s+/).map(singular));

const TABLES = {
  record: table(RECORD),
  kept: table(KEPT),
  person: table(PERSON),
  place: table(PLACE),
  other: table(OTHER),
};
const FILLERS = table(FILLER);

export type Asked = keyof typeof TABLES;

/** What a label asks for, when each of its words is known; null when one isn't, or none says anything. */
export function askedBy(label: string): Asked | null {
  const words = wordsOf(label).flatMap((word) => partsOf(word) ?? [""]);
  if (words.includes("")) return null;
  const saying = words.filter((word) => !FILLERS.has(word));
  // "Street name" asks for no person's.
  const told = saying.filter((word, at) => word !== "name" || at === 0 || TABLES.person.has(saying[at - 1]!));
  const says = Object.entries(TABLES).find(([, known]) => told.some((word) => known.has(word)));
  return says ? (says[0] as Asked) : null;
}

/** Whether a label names a record's own thing, whatever else it says. */
export const namesRecord = (label: string): boolean => wordsOf(label).some((word) => TABLES.record.has(word));

/** Whether a label's last word, which mostly says what is asked for, is known from searches. */
export function endsKnown(label: string): boolean {
  const last = wordsOf(label).findLast((word) => !FILLERS.has(word));
  return last !== undefined && isKnown(last);
}

/** The same as `askedBy` of what those who wrote the page call a box. */
export const askedByName = (name: string): Asked | null =>
  askedBy(name.replace(/[_$\W]+/g, " ").replace(PREFIXES, " "));

/** Whether a label asks for somebody's name, which in an order is its owner's. */
export const asksPerson = (label: string): boolean =>
  wordsOf(label).some((word) => TABLES.person.has(word) || /^owner|^by$/.test(word));

const wordsOf = (label: string): string[] =>
  label
    .replace(/(\p{Ll})(?=\p{Lu})/gu, "$1 ")
    .toLowerCase()
    .split(/[^\p{L}]+/u)
    .filter(Boolean)
    .map(singular);

const isKnown = (word: string): boolean => FILLERS.has(word) || Object.values(TABLES).some((known) => known.has(word));

/** Shorter ones stand in many a word: "reason" isn't "re", "as" and "on". */
const LEAST_PART = 3;

/** A word, or those that it is run together from; null when one of them isn't known. */
function partsOf(word: string): string[] | null {
  if (isKnown(word) || word.length === 1) return [word];
  for (let at = word.length - LEAST_PART; at >= LEAST_PART; at--) {
    const [begin, rest] = [word.slice(0, at), word.slice(at)].map(singular) as [string, string];
    const more = isKnown(begin) && partsOf(rest);
    if (more) return [begin, ...more];
  }
  return null;
}

const said = (...words: string[]): RegExp => new RegExp(`(?<!\\p{L})(?:${words.join("|")})(?!\\p{L})`, "iu");

/** Buttons that search. */
export const SEARCHES = said(
  "search\\w*|find|[ie]nquir[ey]|look(?:\\s?up)?|query|explore|retrieve|browse|filter|locate|run(?: (?:search|query|report))?",
  "buscar|consultar|recherche[rz]?|chercher|trouver|suchen?|finden|cerca|ricerca|trova|pesquisar|procurar|consulta|zoeken?|szukaj|s[øö]g|hae",
);

const THINGS =
  "records?|archiv\\w+|aerials?|atlas(?:es)?|lands?|descriptions?|results?|director(?:y|ies)|documents?|deeds?|index|propert(?:y|ies)|parcels?|plans?|plats?|maps?|cases?|dockets?|images?|names?|list(?:ings?)?|matches|patents|surveys|instruments?|cards?";

/** Buttons that show records, by what is asked or to whom may see them. */
export const SHOWS = said(
  "display|fetch|plot",
  `(?:view|show|display|get|see|open|list|fetch|pull|check)(?: (?:the|all|matching))? (?:${THINGS})`,
);

/** Buttons that may search, or do anything else. */
export const MAY_SEARCH = said(
  "go|jump|ask|zoom|list|load|execute|submit|continue|next|enter|ok|okay|apply|view|show|display|get|open|begin|start|proceed|done|update|refresh",
  "soumettre|afficher|anzeigen|visualizza|mostrar|ver|toon|aceptar|enviar|ir|continuar|siguiente|weiter|senden|absenden|los|valider|envoyer|continuer|suivant|invia|avanti|vai|ok[ée]?",
);

/** Headings that name records. */
export const SAYS_RECORDS = said(
  THINGS,
  "grants?|claims?|permits?|histor\\w+|heritage|inventor(?:y|ies)|charts?|assess\\w+|registry|recorder|probate|estates|survey\\w+|cadast\\w+|notices|photographs?",
);

/** Headings, titles and forms that say what their button doesn't. */
export const SAYS_SEARCH =
  /search|srch|criteria|find(?!ing)|look.?up|inquiry|enquiry|query|\bindex\b|browse|catalog|buscar|b[úu]squeda|consulta|recherche|suche|ricerca|pesquisa|zoek/i;

/** Labels that only a search has. */
export const ASKS_SEARCH = said(
  "search\\w*|key ?words?|(?:all|any) fields?|contain\\w*|(?:begin|start)s? with|looking for|sounds like|wildcard",
);

/** Buttons in the middle of a form that only help to fill it in. */
export const HELPS = said(
  "clear|reset|cancel|show password|hide|help|close|today|calendar|pick|select|choose|add|remove|more|less|advanced|options?|expand|collapse|back|print|toggle|info|what's this|today|any|limpiar|borrar|effacer|zur[üu]cksetzen",
);
